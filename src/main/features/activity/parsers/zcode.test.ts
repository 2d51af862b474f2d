import {
  at,
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  SESSION_START,
  UNCOMMITTED,
} from '@main/features/activity/testing/logs';
import { describe, expect, test } from 'vitest';
import { parseZcodeSessionJsonl } from './zcode';

const user = (...texts: string[]) => ({
  role: 'user',
  content: texts.map((text) => ({ type: 'text', text })),
});
const assistant = (content: string) => ({ role: 'assistant', content });

function call(turnId: string, minute: number, messages: object[], response: object, fields = {}) {
  return {
    type: 'model_io',
    querySource: 'main_turn',
    turnId,
    cwd: '/home/ada/shop',
    timestamp: at(minute),
    request: { messages },
    response,
    ...fields,
  };
}

test('puts the turns together from the model calls', () => {
  const first = [user(SESSION_START), user(recallOf('basket-bug')), user('Why is the basket empty?')];
  const looked = [...first, assistant('Let me look.'), { role: 'tool', content: 'commit 1' }];
  const second = [...looked, assistant('The cookie has expired.'), user('Fix it'), user(recallOf('fixes'))];
  const log = logOf(
    [
      call('title', 0, [user('Name this talk')], { text: 'Basket' }, { querySource: 'side_query' }),
      call('t1', 1, first, {}, { error: { message: 'overloaded' } }),
      call('t1', 2, first, { text: 'Let me look.', toolCalls: [{ id: 'a' }, { id: 'b' }] }),
      call('t1', 3, looked, { text: 'The cookie has expired.\n', toolCalls: [{ id: 'b' }, { id: '' }] }),
      call('t2', 4, second, { text: ' ' }),
    ],
    { filePath: '/home/ada/.zcode/cli/rollout/model-io-z8.jsonl', hookState: UNCOMMITTED },
  );
  const detail = parseZcodeSessionJsonl(log);
  expect(outlineOf(detail)).toEqual({
    title: 'Why is the basket empty?',
    project: 'shop',
    turns: [
      {
        prompt: 'Why is the basket empty?',
        reply: 'Let me look.\n\nThe cookie has expired.',
        recalled: ['basket-bug'],
      },
      { prompt: 'Fix it', reply: '', recalled: ['fixes'] },
    ],
  });
  expect(detail).toMatchObject({
    sessionStart: { fullText: SESSION_START, timestamp: at(1) },
    summary: { id: 'z8', startedAt: at(1), updatedAt: at(4) },
    turns: [
      { execCommandCount: 2, startedAt: at(1), completedAt: at(3) },
      { commit: { captureRecorded: true } },
    ],
  });
});

test('a call without a time of its own has those of its start and its end', () => {
  const times = { timestamp: undefined, startedAt: at(1), completedAt: at(3) };
  const detail = parseZcodeSessionJsonl(logOf([call('t1', 0, [user('Hi')], { text: 'Hello' }, times)]));
  expect(detail).toMatchObject({
    summary: { startedAt: at(1), updatedAt: at(3) },
    turns: [{ startedAt: at(1), completedAt: at(3) }],
  });
});

describe('the prompt of a turn', () => {
  test.each([
    ['is the last thing said', [user('Old'), user('New')], 'New'],
    ['stands with a recall in one message', [user(`${recallOf('a')}New`)], 'New'],
    [
      'is not looked for before the last reply',
      [user('Old'), assistant('Ok'), user(SESSION_START)],
      undefined,
    ],
  ])('%s', (_, messages, prompt) => {
    const detail = parseZcodeSessionJsonl(logOf([call('t1', 1, messages, { text: 'Ok' })]));
    expect(detail?.turns[0]?.userPrompt).toBe(prompt);
  });
});

test('the end of a task continues the turn before it', () => {
  const system = {
    role: 'system',
    content: 'Be kind.\n- Primary working directory: /home/ada/ferry\n- OS: linux',
  };
  const task = user('<task-notification>The build has ended</task-notification>');
  const log = logOf([
    call('t1', 1, [system, user('Build it')], { text: 'Started.' }, { cwd: undefined }),
    call('t2', 2, [system, task], { text: 'It is built.' }),
  ]);
  expect(outlineOf(parseZcodeSessionJsonl(log))).toMatchObject({
    project: 'ferry',
    turns: [{ prompt: 'Build it', reply: 'Started.\n\nIt is built.' }],
  });
});

test('the plug-in’s own run is no session', () => {
  expect(
    parseZcodeSessionJsonl(logOf([call('t1', 1, [user(COMPRESSOR_PROMPT)], { text: 'Short.' })])),
  ).toBeNull();
});
