import { sessionOf } from '@main/features/activity/testing/sessions';
import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { expect, test } from 'vitest';
import { lastTurnOf, turnsToSend } from './sent-turns';

/** Agents without times in their logs: every turn gets the time of the last write. */
function untimed(turnCount: number, lastWrite: string): SessionDetail {
  const session = sessionOf(turnCount);
  const turns = session.turns.map((turn) => ({ ...turn, startedAt: lastWrite, completedAt: lastWrite }));
  return { ...session, turns, summary: { ...session.summary, updatedAt: lastWrite } };
}

const MONDAY = '2026-03-02T08:00:00.000Z';
const TUESDAY = '2026-03-03T08:00:00.000Z';

const recordOf = (session: SessionDetail) => ({
  turnCount: session.turns.length,
  lastTurn: lastTurnOf(session),
});
const withLongerReply = ({ turns }: SessionDetail, turnIndex: number): SessionTurn[] =>
  turns.map((turn) =>
    turn.turnIndex === turnIndex ? { ...turn, assistantReply: 'much, much longer' } : turn,
  );

test.each<[string, Parameters<typeof turnsToSend>, number[]]>([
  ['new turns', [recordOf(sessionOf(5)), sessionOf(7).turns], [6, 7]],
  ['a reply that has grown', [recordOf(sessionOf(5)), withLongerReply(sessionOf(6), 5)], [5, 6]],
  ['an older reply that has grown', [recordOf(sessionOf(5)), withLongerReply(sessionOf(6), 4)], [6]],
  // Only the tail of a very long log is read.
  ['a log whose middle is left out', [recordOf(sessionOf(5)), sessionOf(7).turns.slice(3)], [6, 7]],
  ['a log whose sent turns are all left out', [recordOf(sessionOf(5)), sessionOf(7).turns.slice(5)], [6, 7]],
  ['a log without times', [recordOf(untimed(5, MONDAY)), untimed(7, TUESDAY).turns], [6, 7]],
  ['a log without times, written again', [recordOf(untimed(5, MONDAY)), untimed(5, TUESDAY).turns], []],
  ['a record that only counts turns', [{ turnCount: 5 }, sessionOf(7).turns], [6, 7]],
  ['the same, when no turn is new', [{ turnCount: 5 }, sessionOf(5).turns], [5]],
])('the next commit sends, of %s', (_, [record, turns], sent) => {
  expect(turnsToSend(record, turns).map(({ turnIndex }) => turnIndex)).toEqual(sent);
});
