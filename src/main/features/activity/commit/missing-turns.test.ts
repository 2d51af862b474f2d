import { sessionOf } from '@main/features/activity/testing/sessions';
import type { StoredMessage } from '@main/features/workbench-auth/server-session';
import type { SessionTurn } from '@shared/sessions';
import { expect, test } from 'vitest';
import { buildSessionCommitMessages } from './conversation-messages';
import { missingTurns } from './missing-turns';

const START = Date.parse(sessionOf(1).turns[0]!.startedAt);

/** Turns a minute apart, each a prompt and its reply. */
const turnsOf = (...texts: string[]): SessionTurn[] =>
  texts.map((text, index) => {
    const [userPrompt = '', assistantReply = ''] = text.split(' > ');
    return { ...sessionOf(index + 1).turns.at(-1)!, userPrompt, assistantReply };
  });

/** Messages that arrived so many minutes after the first turn began. */
const messagesOf = (minute: number, ...texts: string[]): StoredMessage[] =>
  texts.flatMap((text) =>
    text.split(' > ').map((content, index) => ({
      role: index === 0 ? 'user' : 'assistant',
      content,
      createdAt: START + minute * 60_000,
    })),
  );

const FIVE = turnsOf('a > 1', 'b > 2', 'ok > 3', 'c > 4', 'ok > 3');

interface Held {
  messages?: StoredMessage[];
  lost?: StoredMessage[];
}

test.each<[string, SessionTurn[], Held[], string[]]>([
  ['nothing', FIVE, [], ['a', 'b', 'ok', 'c', 'ok']],
  ['all of it', FIVE, [{ messages: messagesOf(9, 'a > 1', 'b > 2', 'ok > 3', 'c > 4', 'ok > 3') }], []],
  ['its beginning', FIVE, [{ messages: messagesOf(9, 'a > 1', 'b > 2') }], ['ok', 'c', 'ok']],
  ['one of two equal turns', FIVE, [{ messages: messagesOf(9, 'b > 2', 'ok > 3', 'c > 4') }], ['ok']],
  [
    'a short text that others begin with',
    turnsOf('ok > 1', 'ok then > 2'),
    [{ messages: messagesOf(9, 'ok > 1') }],
    ['ok then'],
  ],
  ['only its latest turns', FIVE, [{ messages: messagesOf(9, 'c > 4', 'ok > 3') }], []],
  [
    'a turn in other words before one that is the same',
    FIVE,
    [{ messages: messagesOf(9, 'A file: a > 1', 'b > 2') }],
    ['ok', 'c', 'ok'],
  ],
  [
    'parts in two sessions',
    FIVE,
    [{ messages: messagesOf(9, 'a > 1', 'b > 2') }, { messages: messagesOf(9, 'ok > 3', 'c > 4') }],
    ['ok'],
  ],
  ['all replies of a turn', turnsOf('a > 1 2', 'b > 3'), [{ messages: messagesOf(9, 'a > 1 > 2') }], ['b']],
  ['the last reply of a turn', turnsOf('a > 2', 'b > 3'), [{ messages: messagesOf(9, 'a > 1 > 2') }], ['b']],

  [
    'only a prompt',
    turnsOf('a > 1', 'b > 2', 'c > 3'),
    [{ messages: messagesOf(9, 'a > 1', 'b') }],
    [' > 2', 'c'],
  ],
  [
    'a reply that was still short',
    turnsOf('a > 1', 'b > longer'),
    [{ messages: messagesOf(9, 'a > 1', 'b > long') }],
    ['b'],
  ],

  ['other words, from before the last turns', FIVE, [{ messages: messagesOf(2.5, 'x > y') }], ['c', 'ok']],
  ['other words, from after the last turn', FIVE, [{ messages: messagesOf(9, 'x > y') }], []],

  [
    'a part only in a failed archive',
    FIVE,
    [{ messages: messagesOf(9, 'a > 1', 'c > 4'), lost: messagesOf(9, 'b > 2') }],
    ['b', 'ok'],
  ],
  [
    'a failed archive that was sent again',
    FIVE,
    [{ messages: messagesOf(9, 'a > 1', 'b > 2'), lost: messagesOf(9, 'a > 1', 'b > 2') }],
    ['ok', 'c', 'ok'],
  ],
  ['nothing but a failed archive', turnsOf('a > 1'), [{ lost: messagesOf(9, 'a > 1') }], ['a']],
])('the server holds %s', (_, turns, held, missing) => {
  const result = missingTurns(
    turns,
    held.map(({ messages = [], lost = [] }) => ({ messages, lost })),
  );
  expect(result.map(({ userPrompt, assistantReply }) => userPrompt || ` > ${assistantReply}`)).toEqual(
    missing,
  );
});

test('a text that was cut in an emoji is whole up to there, and found', () => {
  const turns = turnsOf(`question > .${'😀'.repeat(5000)}`);
  const messages = buildSessionCommitMessages(sessionOf(1), turns);
  expect(messages[1]!.content).toBe(`.${'😀'.repeat(3999)}`);
  expect(missingTurns(turns, [{ messages, lost: [] }])).toEqual([]);
});

test('a text that was cut for lack of room is found, wherever it was cut', () => {
  const long = turnsOf(
    ...Array.from({ length: 14 }, (_, index) => `${index} > ${`word ${index} `.repeat(1500)}`),
  );
  const sent = [long.slice(0, 12), long.slice(2, 13)].map((turns) => ({
    messages: buildSessionCommitMessages(sessionOf(1), turns),
    lost: [],
  }));
  for (const [index, held] of sent.entries()) {
    expect(missingTurns(long, [held])).toEqual(long.slice(12 + index));
  }
});
