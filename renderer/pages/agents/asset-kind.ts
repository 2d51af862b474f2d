import type { PendingItem } from '@renderer/agent-model/pending-assets';
import type { BatchDomain } from '@shared/batch';

/** The kinds of asset, each of which is synced in its own batch. */
export type AssetKind = Exclude<BatchDomain, 'agents'>;

/** Agent-specific files are synced in the memories batch. */
export const assetKindOf = ({ kind }: Pick<PendingItem, 'kind'>): AssetKind =>
  kind === 'exclusive' ? 'memories' : kind;

export function idsByKind(items: PendingItem[]): [kind: AssetKind, ids: string[]][] {
  const idsOf = (kind: AssetKind) =>
    items.filter((item) => assetKindOf(item) === kind).map(({ itemId }) => itemId);
  return (['sessions', 'memories', 'skills'] as const)
    .map((kind): [AssetKind, string[]] => [kind, idsOf(kind)])
    .filter(([, ids]) => ids.length > 0);
}
