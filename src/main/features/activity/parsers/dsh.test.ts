import {
  at,
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  START,
} from '@main/features/activity/testing/logs';
import { describe, expect, test } from 'vitest';
import { parseDshSessionJsonl } from './dsh';

const record = (type: string, minute: number, fields: object) => ({
  type,
  time: START + minute * 60_000,
  ...fields,
});

const user = (text: string, minute = 1, source: object = { kind: 'user' }) =>
  record('user/message', minute, { data: { source, content: [{ type: 'text', text }] } });

const plugin = (text: string, form = 'recall') => user(text, 1, { kind: 'plugin:quorindale-memory', form });

const FILE = '/home/ada/.dsh/sessions/ses-42/log.jsonl.zstd';

test('reads a session log', () => {
  const log = logOf(
    [
      record('session', 0, { id: 'ses-42', cwd: '/home/ada/shop', title: 'Empty basket' }),
      plugin('Ada likes short answers.', 'instructions'),
      user('Why is the basket empty?', 1),
      plugin(recallOf('old-basket')),
      plugin(recallOf('basket-bug')),
      user('Tools were updated', 1, { kind: 'plugin:tools' }),
      record('tool/call', 2, { data: { name: 'bash' } }),
      record('assistant/message', 3, {
        data: {
          message: { content: [{ type: 'text', text: 'The cookie has expired.' }, { type: 'tool_use' }] },
        },
      }),
      user('Fix it', 4),
      record('assistant/message', 5, { data: { content: 'Done' } }),
    ],
    {
      filePath: FILE,
      hookState: {
        committed: true,
        commitPolicy: '{"pending_token_threshold":700}',
        recallBlock: recallOf('fixes'),
      },
    },
  );
  const detail = parseDshSessionJsonl(log);
  expect(outlineOf(detail)).toEqual({
    title: 'Empty basket',
    project: 'shop',
    turns: [
      { prompt: 'Why is the basket empty?', reply: 'The cookie has expired.', recalled: ['basket-bug'] },
      { prompt: 'Fix it', reply: 'Done', recalled: ['fixes'] },
    ],
  });
  expect(detail).toMatchObject({
    sessionStart: { fullText: 'Ada likes short answers.' },
    summary: { id: 'ses-42', startedAt: at(0), updatedAt: at(5), committed: true },
    turns: [{ execCommandCount: 2 }, { commit: { committed: true, pendingTokenThreshold: 700 } }],
  });
  expect(detail?.turns[1]?.commit.captureRecorded).toBeUndefined();
});

describe('a log without times, or with useless ones', () => {
  test.each([[undefined], [0], ['2025-06-02'], [9e15]])('%j', (time) => {
    const log = logOf([{ ...user('Hi'), time }], { filePath: FILE });
    expect(parseDshSessionJsonl(log)?.summary).toMatchObject({ id: 'ses-42', updatedAt: log.fileMtimeIso });
  });
});

test('a later header may take the title away', () => {
  const headers = [record('session', 0, { title: 'Old' }), record('session', 1, { title: ' ' })];
  expect(parseDshSessionJsonl(logOf([...headers, user('Hi')]))?.summary.title).toBe('Hi');
});

test('the plug-in’s own run is no session', () => {
  expect(parseDshSessionJsonl(logOf([user(COMPRESSOR_PROMPT)]))).toBeNull();
});

test('reasoning is no part of the reply', () => {
  const content = [
    { type: 'reasoning', text: 'Hm.' },
    { type: 'text', text: 'Yes.' },
  ];
  const log = logOf([user('Hi'), record('assistant/message', 2, { data: { content } })]);
  expect(parseDshSessionJsonl(log)?.turns[0]?.assistantReply).toBe('Yes.');
});
