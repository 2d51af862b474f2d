import type { SessionDetail, SessionTurn } from '@shared/sessions';
import type { SentTurn, SessionSyncRecord } from './sync-records';

export function lastTurnOf({ summary, turns }: SessionDetail): SentTurn {
  const { startedAt, assistantReply } = turns.at(-1)!;
  // In a log without timestamps every turn gets the file's modification time, which changes with each write.
  const lastWrite = Date.parse(summary.updatedAt);
  const hasTimes =
    Date.parse(startedAt) <= lastWrite && turns.some((turn) => Date.parse(turn.startedAt) < lastWrite);
  return { ...(hasTimes && { startedAt }), replyLength: assistantReply.length };
}

/** Returns the turns after the last one sent, plus that one again if its reply has grown. */
export function turnsToSend(
  { turnCount, lastTurn }: Pick<SessionSyncRecord, 'turnCount' | 'lastTurn'>,
  turns: readonly SessionTurn[],
): SessionTurn[] {
  const sentAt = Date.parse(lastTurn?.startedAt ?? '');
  const hasTimes = !Number.isNaN(sentAt);
  const isLastSent = (turn: SessionTurn | undefined) => turn && Date.parse(turn.startedAt) === sentAt;

  let index = turnCount - 1;
  // A truncated log has lost turns, so the count is unreliable. Match by time instead.
  if (hasTimes && !isLastSent(turns[index])) {
    index = turns.findLastIndex(({ startedAt }) => Date.parse(startedAt) <= sentAt);
  }
  const last = turns[index];
  // An old record has no `lastTurn`. With no new turns, assume that the last turn is what changed.
  const hasGrown = lastTurn
    ? last && (!hasTimes || isLastSent(last)) && last.assistantReply.length > lastTurn.replyLength
    : index === turns.length - 1;
  return turns.slice(hasGrown ? index : index + 1);
}
