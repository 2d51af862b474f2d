import type { HollowmereTurnInfo } from '@shared/hollowmere';
import type { KxSessionSyncRow } from './bundle';
import { toIsoFromMs } from './journal-times';

export type TurnSync = Pick<HollowmereTurnInfo, 'syncStage' | 'archivedAt'>;

/** Derives a turn's sync stage from its last journal row. */
export function resolveTurnSyncStage(lastSeq: number, sync: KxSessionSyncRow | undefined): TurnSync {
  const reaches = (mark: number) => mark > 0 && lastSeq <= mark;
  if (sync && reaches(Math.max(sync.archived_seq, sync.finalized_seq))) {
    return { syncStage: 'archived', archivedAt: toIsoFromMs(sync.archived_at_ms, '') || undefined };
  }
  return { syncStage: sync && reaches(sync.synced_seq) ? 'synced' : 'pending' };
}
