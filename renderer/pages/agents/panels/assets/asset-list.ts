import type { ListView } from '@renderer/pages/agents/hub-view';
import { matchesFilter, matchesQuery } from '@renderer/pages/agents/panels/list-filter';
import type { Asset } from './asset';

export interface AssetList {
  shown: Asset[];
  selectableIds: string[];
  pendingCount: number;
  proposedIds: string[];
  tickedIds: string[];
  selected: Asset | undefined;
}

/** Applies the filter and search to files or skills, and works out which ones a batch would sync. */
export function listAssets(assets: Asset[], { filter, query, tickedIds, selectedId }: ListView): AssetList {
  const isSynced = ({ state }: Asset) => state.tone === 'synced';
  const shown = assets.filter(
    (asset) => matchesFilter(filter, isSynced(asset)) && matchesQuery(query, asset.searchTexts),
  );
  const shownIds = new Set(shown.map(({ id }) => id));
  const pendingIds = shown.filter((asset) => !isSynced(asset)).map(({ id }) => id);
  return {
    shown,
    selectableIds: [...shownIds],
    pendingCount: pendingIds.length,
    proposedIds: pendingIds,
    tickedIds: tickedIds.filter((id) => shownIds.has(id)),
    selected: shown.find(({ id }) => id === selectedId) ?? shown[0],
  };
}
