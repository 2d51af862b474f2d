import { useCallback, useState } from 'react';

/** The props of a toggle for collapsible content. */
export interface Fold {
  isOpen: boolean;
  onToggle: () => void;
}

export type FoldOf = (part: string) => Fold;

/** Tracks which sections the user has expanded, by key. */
export function useFolds() {
  const [keys, setKeys] = useState<ReadonlySet<string>>(() => new Set());
  const toggle = useCallback((key: string) => {
    setKeys((open) => {
      const next = new Set(open);
      if (!next.delete(key)) next.add(key);
      return next;
    });
  }, []);
  /** Scopes keys to one turn, since all turns use the same names. */
  const within =
    (scope: string): FoldOf =>
    (part) => {
      const key = `${scope}:${part}`;
      return { isOpen: keys.has(key), onToggle: () => toggle(key) };
    };
  return { keys, toggle, within };
}
