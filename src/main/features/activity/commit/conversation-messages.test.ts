import { sessionOf } from '@main/features/activity/testing/sessions';
import type { CommitMessage } from '@main/features/workbench-auth/server-session';
import { expect, test } from 'vitest';
import { buildSessionCommitMessages } from './conversation-messages';

const HEADER =
  '[Quorindale Desktop 会话沉淀]\n来源 Agent：Claude Code（claude-code）\n' +
  '项目：ferry (/home/ada/ferry)\n原始会话：7f3c-ab-cd\n\n';

/** A session whose texts all have these lengths. */
function messagesOf(turnCount: number, promptLength: number, replyLength: number): CommitMessage[] {
  const session = sessionOf(turnCount);
  const turns = session.turns.map((turn) => ({
    ...turn,
    userPrompt: String(turn.turnIndex).padEnd(promptLength),
    assistantReply: 'r'.repeat(replyLength),
  }));
  return buildSessionCommitMessages(session, turns);
}

test('the newest 24 turns go, in order, below a header', () => {
  const messages = messagesOf(30, 4, 3);
  expect(messages).toHaveLength(48);
  expect(messages[0]).toEqual({ role: 'user', content: `${HEADER}7   ` });
  expect(messages.at(-2)!.content).toBe('30  ');
});

test('long texts are cut, and what has no room is the oldest', () => {
  const messages = messagesOf(12, 10_000, 10_000);
  expect(messages.every(({ content }) => content.length <= 8000)).toBe(true);
  expect(messages.reduce((sum, { content }) => sum + content.length, 0)).toBeLessThanOrEqual(80_000);
  expect(messages.at(-2)!.content).toMatch(/^12 /);
  expect(messages[0]!.content).toContain(`${HEADER}8 `);
});

test('a session without words still says where it comes from', () => {
  expect(messagesOf(2, 0, 0)).toMatchObject([{ role: 'user', content: `${HEADER}1` }, { content: '2' }]);
  const silent = sessionOf(2).turns.map((turn) => ({ ...turn, userPrompt: ' ', assistantReply: '' }));
  expect(buildSessionCommitMessages(sessionOf(2), silent)).toEqual([{ role: 'user', content: `${HEADER} ` }]);
});

test('a reply whose prompt was sent before goes without a header', () => {
  const [first, second] = sessionOf(2).turns;
  const messages = buildSessionCommitMessages(sessionOf(2), [{ ...first!, userPrompt: '' }, second!]);
  expect(messages.map(({ content }) => content)).toEqual(['response 1', `${HEADER}question 2`, 'response 2']);
});
