import { useCallback, useState } from 'react';

/** Something that can be unfolded, as its button takes it. */
export interface Fold {
  isOpen: boolean;
  onToggle: () => void;
}

export type FoldOf = (part: string) => Fold;

/** What the user has unfolded, by key. */
export function useFolds() {
  const [keys, setKeys] = useState<ReadonlySet<string>>(() => new Set());
  const toggle = useCallback((key: string) => {
    setKeys((open) => {
      const next = new Set(open);
      if (!next.delete(key)) next.add(key);
      return next;
    });
  }, []);
  /** The parts of one turn: those of the others have the same names. */
  const within =
    (scope: string | number): FoldOf =>
    (part) => {
      const key = `${scope}:${part}`;
      return { isOpen: keys.has(key), onToggle: () => toggle(key) };
    };
  return { keys, toggle, within };
}
