import type { SessionSummary } from '@shared/sessions';

/** Returns the latest sessions. A selected session that isn't among them is put first. */
export function recentSessionChips(
  sessions: readonly SessionSummary[],
  selectedId: string | null,
  count: number,
): SessionSummary[] {
  const latest = sessions.slice(0, count);
  const selected = sessions.find(({ id }) => id === selectedId);
  return !selected || latest.includes(selected) ? latest : [selected, ...latest.slice(0, count - 1)];
}

export function commitStateLabel({ agentId, committed, held }: SessionSummary): string {
  if (held?.state === 'failed') return '记忆提炼失败';
  if (held?.state === 'cancelled') return '记忆提炼已取消';
  if (held?.state === 'unknown') return `状态未知：${held.reason}`;
  if (agentId === 'hollowmere') return committed ? '已同步 / 已归档' : '待 Daemon 同步';
  return committed ? '已 Commit' : '待 Commit';
}
