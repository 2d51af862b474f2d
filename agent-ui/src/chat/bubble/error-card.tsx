import './error-card.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useCopy } from '@ui-base/copying/use-copy';
import { classNames } from '@ui-base/text/class-names';
import type { ReactNode } from 'react';
import { AlertIcon, CopyIcon, SuccessIcon } from '../chat-icons';

export interface ErrorCardProps {
  content: ReactNode;
  requestId?: string | number;
  /** The accessible name of the button that copies the request id. */
  copyLabel?: string;
  className?: string;
}

const COPIED_MS = 3000;
const ICON_SIZE = { width: 20, height: 20 };

/** Shows a failed request, with its id ready to copy. */
export function ErrorCard({ content, requestId, copyLabel = '复制', className }: ErrorCardProps) {
  const block = useBlockClass('error-card');
  const part = (number: number) => `${block}-error-card-${number}`;
  const { copied, copy } = useCopy(COPIED_MS);
  return (
    <div className={classNames(part(2), className)}>
      <div className={part(3)}>
        <span className={part(1)}>
          <AlertIcon {...ICON_SIZE} />
        </span>
        <div className={part(4)}>{content}</div>
      </div>
      {Boolean(requestId) && (
        <div className={part(5)}>
          <button
            type="button"
            className={part(1)}
            aria-label={copyLabel}
            data-copied={copied}
            onClick={() => copy(String(requestId))}
          >
            {copied ? <SuccessIcon {...ICON_SIZE} /> : <CopyIcon {...ICON_SIZE} />}
          </button>
          <span className={part(6)}>{requestId}</span>
        </div>
      )}
    </div>
  );
}
