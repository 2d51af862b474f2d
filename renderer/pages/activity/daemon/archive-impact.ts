import type {
  ArchiveImpact,
  ArchiveImpactBatch,
  ArchiveImpactStatus,
  HollowmereSessionInfo,
} from '@shared/hollowmere';
import type { MemoryChangeItem } from '@shared/memories';

interface ImpactSources extends Pick<HollowmereSessionInfo, 'archiveImpact' | 'archiveImpactByEpoch'> {
  turnEpoch?: number;
  summaryEpoch?: number;
}

/** Returns the memory changes from the archive of a turn's own epoch, never another's. */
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

/** Returns the changes of one archive, or of all together. */
export function archiveChangesForBatch(
  { batches, changes }: Pick<ArchiveImpact, 'batches' | 'changes'>,
  batchName: string = ALL_BATCHES,
): { activeBatch?: ArchiveImpactBatch; changes: MemoryChangeItem[] } {
  const activeBatch = batches.find(({ archiveName }) => archiveName === batchName);
  return batchName !== ALL_BATCHES && activeBatch
    ? { activeBatch, changes: activeBatch.changes }
    : { changes };
}

/** Explains why an archived turn shows no changes. "loaded" means that other turns have some. */
export const missingImpactNote = (status?: ArchiveImpactStatus, epoch?: number): string =>
  status === 'empty' || status === 'loaded'
    ? `已核对 Epoch #${epoch || '-'} 归档批次的 memory_diff.json，暂未产出新增或更新的记忆条目。`
    : '本轮已随当前认知周期归档至 Quorindale；当前未连接对应 Quorindale 服务，暂无法读取 memory_diff.json 具体抽取明细（本地 SQLite 仅记录归档状态）。';
