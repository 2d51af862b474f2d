import './controls.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import type { ReactNode } from 'react';
import { ArrowRightIcon } from '../sender-icons';

export interface HelperProps<T> {
  textList: T[];
  onClick?(entry: T): void;
}

/** A row of suggestions that the user can click. */
export function Helper<T extends ReactNode>({ textList, onClick }: HelperProps<T>) {
  const block = useBlockClass('sender-helper');
  return (
    <div className={`${block}--wrapper`}>
      {textList.map((entry, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an entry may be any node, and has no identity
        <button key={index} type="button" className={`${block}--item`} onClick={() => onClick?.(entry)}>
          {entry}
          <ArrowRightIcon />
        </button>
      ))}
    </div>
  );
}
