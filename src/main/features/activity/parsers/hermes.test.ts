import {
  at,
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  SESSION_START,
  UNCOMMITTED,
} from '@main/features/activity/testing/logs';
import { expect, test } from 'vitest';
import { parseHermesSessionJsonl } from './hermes';

const said = (role: string, minute: number, content: unknown, fields = {}) => ({
  role,
  content,
  timestamp: at(minute),
  ...fields,
});

test('reads a session from a chat platform', () => {
  const log = logOf([
    {
      role: 'session_meta',
      session_id: 'h-9',
      platform: 'telegram',
      title: 'Empty basket',
      timestamp: at(0),
    },
    said('system', 0, SESSION_START),
    said('system', 0, recallOf('basket-bug')),
    said('user', 1, 'Why is the basket empty?'),
    said(
      'assistant',
      2,
      [
        { type: 'tool_use', name: 'a' },
        { type: 'tool_use', name: 'b' },
      ],
      { tool_calls: [{}, {}, {}] },
    ),
    said('tool', 3, 'commit 1'),
    said('assistant', 4, 'The cookie has expired.'),
    said('system', 5, recallOf('late')),
    said('user', 6, `${SESSION_START}Fix it`),
  ]);
  const detail = parseHermesSessionJsonl({ ...log, hookState: UNCOMMITTED });
  expect(outlineOf(detail)).toEqual({
    title: 'Empty basket',
    project: 'telegram',
    turns: [
      {
        prompt: 'Why is the basket empty?',
        reply: 'The cookie has expired.',
        recalled: ['basket-bug', 'late'],
      },
      { prompt: 'Fix it', reply: '', recalled: [] },
    ],
  });
  expect(detail).toMatchObject({
    sessionStart: { fullText: SESSION_START },
    summary: { id: 'h-9', startedAt: at(0), updatedAt: at(6), committed: false },
    turns: [{ execCommandCount: 5 }, { injectedFullText: `${SESSION_START}Fix it` }],
  });
});

test.each([
  ['a text sets the start even late', at(5), at(5)],
  ['a number only when it is the first', Date.parse(at(5)) / 1000, at(1)],
])('the time of the session’s record: %s', (_, timestamp, startedAt) => {
  const log = logOf([said('user', 1, 'Hi'), { role: 'session_meta', timestamp }]);
  expect(parseHermesSessionJsonl(log)?.summary).toMatchObject({ startedAt, updatedAt: at(5) });
});

test('the plug-in’s own run is no session', () => {
  expect(parseHermesSessionJsonl(logOf([said('user', 1, COMPRESSOR_PROMPT)]))).toBeNull();
});
