import type { SystemNotification } from '@desktop-kit/services/notification';
import type { BatchItemOutcome } from '@main/shared/batch-runner';
import { batchSummary } from '@main/shared/batch-summary';
import type { BatchSnapshot } from '@shared/batch';
import type { SessionCommitResult } from '@shared/sessions';

const SKIPPED_REASON = '已沉淀';
const LEFT_OUT_REASON = '未沉淀';

export function outcomeOf(result: SessionCommitResult): BatchItemOutcome {
  const { message, remoteSessionId, committedAt, leftOut } = result;
  if (result.isLeftOut) {
    return { status: 'skipped', message, skippedReason: LEFT_OUT_REASON, isLeftOut: true };
  }
  if (result.skipped) return { status: 'skipped', message, skippedReason: SKIPPED_REASON, leftOut };
  if (!result.ok) return { status: 'failed', message };
  return { status: 'succeeded', message, sessionId: remoteSessionId, syncedAt: committedAt, leftOut };
}

export function batchNotice(snapshot: BatchSnapshot): SystemNotification {
  return { title: 'Quorindale 会话批量沉淀', body: batchSummary('批量沉淀会话完成', '条', snapshot) };
}
