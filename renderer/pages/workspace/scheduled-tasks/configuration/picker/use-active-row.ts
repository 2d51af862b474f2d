import { type Key, useRef, useState } from 'react';
import type { CompileTreeRow } from '../directories/compile-directory-tree';

/** The row that the arrow keys are on. antd would start at the top each time the keyboard enters the tree. */
export function useActiveRow(rows: readonly CompileTreeRow[], firstChosenKey: string | undefined) {
  const [key, setKey] = useState<Key | null>(null);
  const lastKey = useRef<Key>(undefined);

  return {
    key,
    change(next: Key | null): void {
      const isEntering = key === null && next !== null;
      const resumed = rows.find((row) => row.key === lastKey.current)?.key ?? firstChosenKey;
      const active = isEntering ? (resumed ?? next) : next;
      lastKey.current = active ?? lastKey.current;
      setKey(active);
    },
    /** Makes the keyboard go on from a row that was clicked. */
    resumeAt(clicked: Key): void {
      lastKey.current = clicked;
    },
  };
}
