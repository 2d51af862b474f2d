import type { SessionDetail, SessionTurn } from '@shared/sessions';
import type { SentTurn, SessionSyncRecord } from './sync-records';

export function lastTurnOf({ summary, turns }: SessionDetail): SentTurn {
  const { startedAt, assistantReply } = turns.at(-1)!;
  // Without times a log's turns all begin when its file was last written, and later begin anew.
  const lastWrite = Date.parse(summary.updatedAt);
  const hasTimes =
    Date.parse(startedAt) <= lastWrite && turns.some((turn) => Date.parse(turn.startedAt) < lastWrite);
  return { ...(hasTimes && { startedAt }), replyLength: assistantReply.length };
}

/** The turns that began after the last one sent, and that one again when its reply has grown. */
export function turnsToSend(
  { turnCount, lastTurn }: Pick<SessionSyncRecord, 'turnCount' | 'lastTurn'>,
  turns: readonly SessionTurn[],
): SessionTurn[] {
  const sentAt = Date.parse(lastTurn?.startedAt ?? '');
  const hasTimes = !Number.isNaN(sentAt);
  const isLastSent = (turn: SessionTurn | undefined) => turn && Date.parse(turn.startedAt) === sentAt;

  let index = turnCount - 1;
  // A log that was cut for its length has lost turns, so that the count leads astray.
  if (hasTimes && !isLastSent(turns[index])) {
    index = turns.findLastIndex(({ startedAt }) => Date.parse(startedAt) <= sentAt);
  }
  const last = turns[index];
  // Of a record that doesn't know its last turn, nothing but a change of it is left to explain the commit.
  const hasGrown = lastTurn
    ? last && (!hasTimes || isLastSent(last)) && last.assistantReply.length > lastTurn.replyLength
    : index === turns.length - 1;
  return turns.slice(hasGrown ? index : index + 1);
}
