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
import { parseQoderSessionJsonl } from './qoder';

function row(type: string, minute: number, fields: object) {
  return {
    type,
    timestamp: at(minute),
    sessionId: 'q-3',
    cwd: '/home/ada/shop',
    version: '0.1.20',
    ...fields,
  };
}

const user = (content: unknown, minute = 1, marks = {}) =>
  row('user', minute, { message: { content }, ...marks });

const assistant = (text: string, responseGroupId?: string, minute = 2) =>
  row('assistant', minute, { responseGroupId, message: { content: [{ type: 'text', text }] } });

const tools = (...blocks: object[]) =>
  row('assistant', 2, { message: { content: blocks.map((block) => ({ type: 'tool_use', ...block })) } });

const hook = (content: string, hookEvent = 'UserPromptSubmit') =>
  row('attachment', 1, { attachment: { hookEvent, content } });

test('reads a project log', () => {
  const log = logOf([
    hook(recallOf('profile'), 'SessionStart'),
    hook(recallOf('basket-bug')),
    user([{ type: 'text', text: 'Why is the basket empty?' }], 1, { origin: { kind: 'human' } }),
    assistant('Let me look.', 'g1'),
    tools({ name: 'Bash' }, { name: 'mcp_call', input: { toolName: 'Task', subagent_type: 'reviewer' } }),
    user(
      [
        { type: 'tool_result', content: 'x' },
        { type: 'text', text: 'commit 1' },
      ],
      3,
    ),
    tools({ name: 'Task', input: { subagent_type: 'reviewer' } }),
    assistant('The cookie', 'g2', 4),
    assistant('has expired.', 'g2', 5),
    user('A task has ended', 5, { origin: { kind: 'task' } }),
    { type: 'custom-title', customTitle: 'Empty basket' },
    { type: 'ai-title', aiTitle: 'Basket' },
    user('Fix it', 6),
  ]);
  const detail = parseQoderSessionJsonl({ ...log, hookState: UNCOMMITTED });
  expect(outlineOf(detail)).toEqual({
    title: 'Empty basket',
    project: 'shop',
    turns: [
      { prompt: 'Why is the basket empty?', reply: 'The cookie\nhas expired.', recalled: ['basket-bug'] },
      { prompt: 'Fix it', reply: '', recalled: [] },
    ],
  });
  expect(detail).toMatchObject({
    cliVersion: '0.1.20',
    sessionStart: { fullText: recallOf('profile') },
    summary: { id: 'q-3', startedAt: at(1), updatedAt: at(6) },
    turns: [
      { execCommandCount: 3, subagentCount: 2, subagentNames: ['reviewer'], completedAt: at(5) },
      { commit: { captureRecorded: true, capturedSinceCommit: 4 } },
    ],
  });
});

describe('a recall behind the reply', () => {
  test.each([
    ['belongs to a turn that has none', [hook(recallOf('a'))], [['a'], []]],
    ['waits for the next prompt otherwise', [hook(recallOf('a')), hook(recallOf('b'))], [['a'], ['b']]],
    ['gives way to a later one', ['a', 'b', 'c'].map((name) => hook(recallOf(name))), [['a'], ['c']]],
  ])('%s', (_, recalls, recalled) => {
    const log = logOf([user('One'), assistant('Done'), ...recalls, user('Two')]);
    expect(outlineOf(parseQoderSessionJsonl(log))?.turns.map((turn) => turn.recalled)).toEqual(recalled);
  });
});

test('a sub-agent without a type is known by the beginning of its task', () => {
  const description = 'Look through all modules and find the cause';
  const detail = parseQoderSessionJsonl(
    logOf([user('Hi'), tools({ name: 'Agent', input: { description } })]),
  );
  expect(detail?.turns[0]?.subagentNames).toEqual(['Look through all modules and fin']);
});

test.each([
  ['a slash command', [user('<command-name>/clear</command-name>')]],
  ['a summary of the host', [user('Hi', 1, { isCompactSummary: true })]],
  ['a side chain', [user('Hi', 1, { isSidechain: true })]],
  ['the start of a session alone', [user(SESSION_START)]],
  ['the plug-in’s own run', [user(COMPRESSOR_PROMPT)]],
])('%s makes no session', (_, records) => {
  expect(parseQoderSessionJsonl(logOf(records))).toBeNull();
});
