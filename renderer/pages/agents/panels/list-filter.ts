import type { ListView, SyncFilter } from '@renderer/pages/agents/hub-view';

/** An item of which it isn't known whether it is synced only matches "all". */
export const matchesFilter = (filter: SyncFilter, isSynced: boolean | undefined): boolean =>
  filter === 'all' || (filter === 'synced') === isSynced;

export function matchesQuery(query: string, texts: string[]): boolean {
  const wanted = query.trim().toLowerCase();
  return texts.some((text) => text.toLowerCase().includes(wanted));
}

/**
 * Counts the pending items of a list. Null if there are none but the list isn't all synced either, because it
 * is empty, an item's state isn't known, or an item is left out of batches.
 */
export function countPending<T>(
  items: T[],
  isPending: (item: T) => boolean,
  isSynced: (item: T) => boolean | undefined,
): number | null {
  const count = items.filter(isPending).length;
  return count > 0 || (items.length > 0 && items.every(isSynced)) ? count : null;
}

/** Whether a filter or search is active, so that an empty list may be hiding items. */
export const isNarrowed = ({ filter, query }: ListView): boolean => filter !== 'all' || query.trim() !== '';
