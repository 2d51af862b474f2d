import { sessionOf } from '@main/features/activity/testing/sessions';
import type { SessionDetail } from '@shared/sessions';
import { expect, test } from 'vitest';
import { computeSessionContentSignature } from '../ids/content-signature';
import { isSessionSyncUpToDate, newestSent, turnsToSend } from './sent-turns';

const MONDAY = '2026-03-02T08:00:00.000Z';
const TUESDAY = '2026-03-03T08:00:00.000Z';

/** Agents without times in their logs: every turn gets the time of the last write. */
function untimed(turnCount: number, lastWrite: string): SessionDetail {
  const session = sessionOf(turnCount);
  const turns = session.turns.map((turn) => ({ ...turn, startedAt: lastWrite, completedAt: lastWrite }));
  return { ...session, turns, summary: { ...session.summary, updatedAt: lastWrite } };
}

const recordOf = (session: SessionDetail) => ({
  committedAt: session.summary.updatedAt,
  ...newestSent(session),
});
/** A record of the first versions. */
const oldRecordOf = (session: SessionDetail) => ({ ...recordOf(session), lastTurn: undefined });
const withLongerReply = (session: SessionDetail, turnIndex: number): SessionDetail => ({
  ...session,
  turns: session.turns.map((turn) =>
    turn.turnIndex === turnIndex ? { ...turn, assistantReply: 'much, much longer' } : turn,
  ),
});
/** A long log whose first turns are left out. */
const withoutFirst = (count: number, session: SessionDetail): SessionDetail => ({
  ...session,
  turns: session.turns.slice(count),
});

const ofFive = recordOf(sessionOf(5));
const oldOfFive = oldRecordOf(sessionOf(5));
const beforeItsEnd = sessionOf(4).summary.updatedAt;

test.each<[string, Parameters<typeof turnsToSend>, number[]]>([
  ['nothing new', [ofFive, sessionOf(5)], []],
  ['new turns', [ofFive, sessionOf(7)], [6, 7]],
  ['a reply that has grown', [ofFive, withLongerReply(sessionOf(6), 5)], [5, 6]],
  ['an older reply that has grown', [ofFive, withLongerReply(sessionOf(6), 4)], [6]],
  ['a log whose middle is left out', [ofFive, withoutFirst(3, sessionOf(7))], [6, 7]],
  ['a log whose sent turns are all left out', [ofFive, withoutFirst(5, sessionOf(7))], [6, 7]],
  ['a log that has lost its end', [ofFive, sessionOf(4)], []],

  // Versions differ in what they take for a prompt.
  ['a session that had more turns', [{ ...ofFive, turnCount: 9 }, sessionOf(5)], []],
  ['the same, grown', [{ ...ofFive, turnCount: 9 }, sessionOf(7)], [6, 7]],
  ['a session that had fewer turns', [{ ...ofFive, turnCount: 3 }, sessionOf(7)], [6, 7]],

  ['an old record', [oldOfFive, sessionOf(7)], [6, 7]],
  ['an old record of more turns', [{ ...oldOfFive, turnCount: 9 }, sessionOf(7)], [6, 7]],
  ['an old record of fewer turns', [{ ...oldOfFive, turnCount: 3 }, sessionOf(5)], []],
  ['an old record made during a turn', [{ ...oldOfFive, committedAt: beforeItsEnd }, sessionOf(5)], [5]],

  ['a log without times', [recordOf(untimed(5, MONDAY)), untimed(7, TUESDAY)], [6, 7]],
  ['a log without times, written again', [recordOf(untimed(5, MONDAY)), untimed(5, TUESDAY)], []],
  ['a log without times, with an old record', [oldRecordOf(untimed(5, MONDAY)), untimed(7, TUESDAY)], [6, 7]],
])('the next commit sends, of %s', (_, [record, detail], sent) => {
  expect(turnsToSend(record, detail).map(({ turnIndex }) => turnIndex)).toEqual(sent);
  expect(isSessionSyncUpToDate(record, detail)).toBe(sent.length === 0);
});

test('an unchanged session is covered even if the clock of its machine is ahead', () => {
  const contentSignature = computeSessionContentSignature(sessionOf(5));
  const record = { ...oldOfFive, committedAt: beforeItsEnd, contentSignature };
  expect(isSessionSyncUpToDate(record, sessionOf(5))).toBe(true);
});
