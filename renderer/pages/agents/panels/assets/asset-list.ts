import type { ListView } from '@renderer/pages/agents/hub-view';
import { countPending, matchesFilter, matchesQuery } from '@renderer/pages/agents/panels/list-filter';
import type { Asset } from './asset';

export interface AssetList {
  shown: Asset[];
  selectableIds: string[];
  /** Null while it isn't known, or if `countPending` gives none. */
  pendingCount: number | null;
  proposedIds: string[];
  tickedIds: string[];
  selected: Asset | undefined;
}

/** Applies the filter and search to files or skills, and works out which ones a batch would sync. */
export function listAssets(assets: Asset[], { filter, query, tickedIds, selectedId }: ListView): AssetList {
  const isSynced = ({ state }: Asset) => (state.tone === 'unknown' ? undefined : state.tone === 'synced');
  const shown = assets.filter(
    (asset) => matchesFilter(filter, isSynced(asset)) && matchesQuery(query, asset.searchTexts),
  );
  const pendingIds = shown.filter(({ isPending }) => isPending).map(({ id }) => id);
  const selectable = shown.filter(({ sync }) => sync !== 'impossible').map(({ id }) => id);
  const isKnown = shown.every((asset) => isSynced(asset) !== undefined);
  return {
    shown,
    selectableIds: selectable,
    pendingCount: isKnown ? countPending(shown, ({ isPending }) => isPending, isSynced) : null,
    proposedIds: pendingIds,
    tickedIds: tickedIds.filter((id) => selectable.includes(id)),
    selected: shown.find(({ id }) => id === selectedId) ?? shown[0],
  };
}
