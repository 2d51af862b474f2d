import type { ListView } from '@renderer/pages/agents/hub-view';
import { matchesFilter, matchesQuery } from '@renderer/pages/agents/panels/list-filter';
import type { SyncState } from '@renderer/pages/agents/panels/sync/sync-state';
import type { Asset } from './asset';

export interface AssetList {
  shown: Asset[];
  selectableIds: string[];
  /** Null while the server can't say what it has. */
  pendingCount: number | null;
  proposedIds: string[];
  tickedIds: string[];
  selected: Asset | undefined;
}

const PENDING: SyncState['tone'][] = ['pending', 'updated', 'failed'];

/** Applies the filter and search to files or skills, and works out which ones a batch would sync. */
export function listAssets(assets: Asset[], { filter, query, tickedIds, selectedId }: ListView): AssetList {
  const isSynced = ({ state }: Asset) => (state.tone === 'unknown' ? undefined : state.tone === 'synced');
  const shown = assets.filter(
    (asset) => matchesFilter(filter, isSynced(asset)) && matchesQuery(query, asset.searchTexts),
  );
  const shownIds = new Set(shown.map(({ id }) => id));
  const pendingIds = shown.filter(({ state }) => PENDING.includes(state.tone)).map(({ id }) => id);
  return {
    shown,
    selectableIds: [...shownIds],
    pendingCount: shown.some((asset) => isSynced(asset) === undefined) ? null : pendingIds.length,
    proposedIds: pendingIds,
    tickedIds: tickedIds.filter((id) => shownIds.has(id)),
    selected: shown.find(({ id }) => id === selectedId) ?? shown[0],
  };
}
