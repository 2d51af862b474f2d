import type { ListView, SyncFilter } from '@renderer/pages/agents/hub-view';

/** An item of which it isn't known whether it is synced only matches "all". */
export const matchesFilter = (filter: SyncFilter, isSynced: boolean | undefined): boolean =>
  filter === 'all' || (filter === 'synced') === isSynced;

export function matchesQuery(query: string, texts: string[]): boolean {
  const wanted = query.trim().toLowerCase();
  return texts.some((text) => text.toLowerCase().includes(wanted));
}

/** Whether a filter or search is active, so that an empty list may be hiding items. */
export const isNarrowed = ({ filter, query }: ListView): boolean => filter !== 'all' || query.trim() !== '';
