import { useMemo, useRef } from 'react';
import type { ListKey } from './scroll-types';

export interface KeyIndex {
  keys: readonly ListKey[];
  /** Returns -1 for a key that isn't in the list. */
  indexOf(key: ListKey | undefined): number;
  keyAt(index: number): ListKey;
}

/** Returns a text that tells the key 1 from the key "1". */
export function listKeyIdentity(key: ListKey): string {
  return `${typeof normalizeListKey(key)}:${Object.is(key, -0) ? '-0' : key}`;
}

/** The index keeps its identity while the keys stay the same, so a streaming item doesn't reset the layout. */
export function useKeyIndex<Item>(
  items: readonly Item[],
  getItemKey: (item: Item, index: number) => ListKey,
): KeyIndex {
  const latest = useRef<KeyIndex>(undefined);
  return useMemo(() => {
    const keys = items.map((item, index) => normalizeListKey(getItemKey(item, index) ?? index));
    const known = latest.current;
    if (known?.keys.length === keys.length && keys.every((key, index) => key === known.keys[index]))
      return known;
    const indexes = new Map<ListKey | undefined, number>(keys.map((key, index) => [key, index]));
    latest.current = {
      keys,
      indexOf: (key) => indexes.get(key) ?? -1,
      keyAt: (index) => keys[index] ?? index,
    };
    return latest.current;
  }, [items, getItemKey]);
}

function normalizeListKey(key: ListKey | symbol): ListKey {
  if (typeof key === 'symbol') throw new TypeError('MessageList keys must be strings, numbers, or bigints');
  return key;
}
