import type { ArchiveImpact, ArchiveImpactBatch } from '@shared/hollowmere';
import type { MemoryChangeItem } from '@shared/memories';
import { countMemoryCategories } from '../../parsers/shared/memory-changes';
import { withoutRepeatedUris } from '../../parsers/shared/memory-uris';
import { parseMemoryDiffPayload } from '../../server/memory-diff';

/** One archive with the memory changes that the server has written beside it. */
export interface ArchiveDiffInput {
  archiveName: string;
  archiveUri: string;
  memoryDiffUri: string;
  payload: unknown;
}

/** Merges an epoch's archives, given newest first. Returns undefined if none changed a memory. */
export function mergeHollowmereArchiveDiffs(
  archives: readonly ArchiveDiffInput[],
): ArchiveImpact | undefined {
  const batches = archives.map(readBatch).filter(({ changes }) => changes.length > 0);
  const latest = batches[0];
  if (!latest) return undefined;
  return {
    ...impactOf(withoutRepeatedUris(batches.flatMap(({ changes }) => changes))),
    archiveCount: batches.length,
    latestArchiveName: latest.archiveName,
    latestArchiveUri: latest.archiveUri,
    memoryDiffUri: latest.memoryDiffUri,
    batches,
  };
}

function readBatch({
  archiveName,
  archiveUri,
  memoryDiffUri,
  payload,
}: ArchiveDiffInput): ArchiveImpactBatch {
  const diff = parseMemoryDiffPayload(payload);
  return {
    ...impactOf(diff.changes),
    archiveName,
    archiveUri: diff.archiveUri ?? archiveUri,
    memoryDiffUri,
    extractedAt: diff.extractedAt,
  };
}

function impactOf(changes: MemoryChangeItem[]) {
  const count = (kind: MemoryChangeItem['op']) => changes.filter(({ op }) => op === kind).length;
  return {
    changes,
    memoryCategories: countMemoryCategories(changes),
    addedCount: count('add'),
    updatedCount: count('update'),
    deletedCount: count('delete'),
  };
}
