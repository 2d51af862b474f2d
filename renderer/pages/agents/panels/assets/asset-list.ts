import type { ListView } from '@renderer/pages/agents/hub-view';
import { matchesFilter, matchesQuery } from '@renderer/pages/agents/panels/list-filter';
import type { Asset } from './asset';

export interface AssetList {
  shown: Asset[];
  selectableIds: string[];
  /** Null while it isn't known, or if none is pending but some aren't synced either. */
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
    pendingCount: isKnown && (pendingIds.length > 0 || shown.every(isSynced)) ? pendingIds.length : null,
    proposedIds: pendingIds,
    tickedIds: tickedIds.filter((id) => selectable.includes(id)),
    selected: shown.find(({ id }) => id === selectedId) ?? shown[0],
  };
}
