import type { ArchiveImpact, ArchiveImpactBatch, HollowmereSessionInfo } from '@shared/hollowmere';
import type { MemoryChangeItem } from '@shared/memories';

interface ImpactSources extends Pick<HollowmereSessionInfo, 'archiveImpact' | 'archiveImpactByEpoch'> {
  turnEpoch?: number;
  summaryEpoch?: number;
}

/** What the archive of a turn's epoch changed in memory; another epoch's changes are never taken for it. */
export function archiveImpactForTurn({
  turnEpoch,
  summaryEpoch,
  archiveImpact,
  archiveImpactByEpoch = {},
}: ImpactSources): ArchiveImpact | undefined {
  const ofEpoch = turnEpoch ? archiveImpactByEpoch[turnEpoch] : undefined;
  if (ofEpoch) return ofEpoch;
  const isSameEpoch = !turnEpoch || !summaryEpoch || turnEpoch === summaryEpoch;
  return (isSameEpoch && archiveImpact) || undefined;
}

export const ALL_BATCHES = 'all';

/** The changes of one archive, or of all together. */
export function archiveChangesForBatch(
  { batches, changes }: Pick<ArchiveImpact, 'batches' | 'changes'>,
  batchName: string = ALL_BATCHES,
): { activeBatch?: ArchiveImpactBatch; changes: MemoryChangeItem[] } {
  const activeBatch = batches.find(({ archiveName }) => archiveName === batchName);
  return batchName !== ALL_BATCHES && activeBatch
    ? { activeBatch, changes: activeBatch.changes }
    : { changes };
}
