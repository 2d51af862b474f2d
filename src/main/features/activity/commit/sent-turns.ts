import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { computeSessionContentSignature } from '../ids/content-signature';
import type { SentTurn, SessionSyncRecord } from './sync-records';

type SentContent = Pick<SessionSyncRecord, 'committedAt' | 'contentSignature' | 'lastTurn' | 'turnCount'>;

/**
 * Describes the end of a session for its record. A copy of the session that is behind on another machine doesn't
 * take back what was sent before.
 */
export function newestSent(
  detail: SessionDetail,
  previous?: SentContent,
): Pick<SessionSyncRecord, 'lastTurn' | 'turnCount'> {
  const turnCount = detail.turns.length;
  const lastTurn = lastTurnOf(detail);
  const isBehind = lastTurn.startedAt
    ? Date.parse(lastTurn.startedAt) < Date.parse(previous?.lastTurn?.startedAt ?? '')
    : turnCount < (previous?.turnCount ?? 0);
  return previous && isBehind
    ? { lastTurn: previous.lastTurn, turnCount: previous.turnCount }
    : { lastTurn, turnCount };
}

function lastTurnOf(detail: SessionDetail): SentTurn {
  const { startedAt, assistantReply } = detail.turns.at(-1)!;
  return { ...(hasTimes(detail) && { startedAt }), replyLength: assistantReply.length };
}

/** Whether a record covers all of a session. */
export function isSessionSyncUpToDate(record: SentContent | undefined, detail: SessionDetail): boolean {
  if (!record) return false;
  return (
    record.contentSignature === computeSessionContentSignature(detail) ||
    turnsToSend(record, detail).length === 0
  );
}

/**
 * Returns the turns after the last one sent, plus that one again if its reply has grown. Turns are matched by
 * time where possible: another version may have split the same log into more or fewer turns, and a truncated
 * log has lost some.
 */
export function turnsToSend(record: SentContent, detail: SessionDetail): SessionTurn[] {
  const { committedAt, lastTurn, turnCount } = record;
  const { turns } = detail;
  const sentAt = Date.parse(lastTurn?.startedAt ?? '');
  const isRecordTimed = !Number.isNaN(sentAt);
  if (!isRecordTimed && hasTimes(detail)) {
    const committed = Date.parse(committedAt);
    return turns.filter(({ completedAt, startedAt }) => Date.parse(completedAt ?? startedAt) > committed);
  }

  const isLastSent = (turn: SessionTurn | undefined) => turn && Date.parse(turn.startedAt) === sentAt;
  let index = turnCount - 1;
  if (isRecordTimed && !isLastSent(turns[index])) {
    index = turns.findLastIndex(({ startedAt }) => Date.parse(startedAt) <= sentAt);
  }
  const last = turns[index];
  const hasGrown =
    lastTurn &&
    last &&
    (!isRecordTimed || isLastSent(last)) &&
    last.assistantReply.length > lastTurn.replyLength;
  const added = turns.slice(index + 1);
  if (!hasGrown) return added;
  // Where only the prompt was sent, the reply goes on its own.
  return [lastTurn.replyLength === 0 ? { ...last, userPrompt: '' } : last, ...added];
}

/** In a log without timestamps every turn gets the file's modification time, which changes with each write. */
export function hasTimes({ summary, turns }: SessionDetail): boolean {
  const lastWrite = Date.parse(summary.updatedAt);
  return (
    Date.parse(turns.at(-1)!.startedAt) <= lastWrite &&
    turns.some(({ startedAt }) => Date.parse(startedAt) < lastWrite)
  );
}
