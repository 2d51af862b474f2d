import type { PendingItem } from '@renderer/agent-model/pending-assets';
import type { BatchDomain } from '@shared/batch';

/** What goes to the server in a batch of its own. */
export type AssetKind = Exclude<BatchDomain, 'agents'>;

/** An agent's exclusive files go with its memories. */
export const assetKindOf = ({ kind }: Pick<PendingItem, 'kind'>): AssetKind =>
  kind === 'exclusive' ? 'memories' : kind;

export function idsByKind(items: PendingItem[]): [kind: AssetKind, ids: string[]][] {
  const idsOf = (kind: AssetKind) =>
    items.filter((item) => assetKindOf(item) === kind).map(({ itemId }) => itemId);
  return (['sessions', 'memories', 'skills'] as const)
    .map((kind): [AssetKind, string[]] => [kind, idsOf(kind)])
    .filter(([, ids]) => ids.length > 0);
}
