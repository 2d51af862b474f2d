import {
  at,
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  SESSION_START,
  START,
  UNCOMMITTED,
} from '@main/features/activity/testing/logs';
import { describe, expect, test } from 'vitest';
import { parseCodebuddySessionJsonl } from './codebuddy';

function record(type: string, minute: number, fields: object) {
  return {
    id: 'r',
    type,
    timestamp: START + minute * 60_000,
    sessionId: 'cb-7',
    cwd: '/home/ada/shop',
    ...fields,
  };
}

const user = (text: string, minute = 1, providerData = {}) =>
  record('message', minute, { role: 'user', content: [{ type: 'input_text', text }], providerData });

const assistant = (text: string, minute = 2) =>
  record('message', minute, { role: 'assistant', content: [{ type: 'output_text', text }] });

const call = (name: string, args: unknown = {}, minute = 2) =>
  record('function_call', minute, { name, arguments: args });

test('reads a project log', () => {
  const log = logOf([
    record('file-history-snapshot', 0, {}),
    user(SESSION_START, 0, { isMeta: true }),
    user(
      `<user_info>\nOS: linux\n</user_info>${recallOf('basket-bug')}<user_query>Why is the basket empty?</user_query>`,
    ),
    call('Read'),
    call('DeferExecuteTool', '{"toolName":"Task"}'),
    record('function_call_result', 3, { status: 'completed' }),
    user(recallOf('late'), 3, { skipRun: true }),
    assistant('The cookie has expired.', 4),
    record('ai-title', 4, { aiTitle: 'Basket' }),
    record('custom-title', 4, { customTitle: 'Empty  basket' }),
    user('Fix it', 5),
    record('function_call_result', 6, { status: 'in_progress' }),
  ]);
  const detail = parseCodebuddySessionJsonl({ ...log, hookState: UNCOMMITTED });
  expect(outlineOf(detail)).toEqual({
    title: 'Empty basket',
    project: 'shop',
    turns: [
      { prompt: 'Why is the basket empty?', reply: 'The cookie has expired.', recalled: ['basket-bug'] },
      { prompt: 'Fix it', reply: '', recalled: ['late'] },
    ],
  });
  expect(detail).toMatchObject({
    sessionStart: { fullText: SESSION_START, timestamp: at(0) },
    summary: { id: 'cb-7', agentId: 'codebuddy', agentName: 'CodeBuddy', startedAt: at(0), updatedAt: at(6) },
    turns: [
      { execCommandCount: 1, subagentCount: 1, subagentNames: ['Task'], completedAt: at(4) },
      { commit: { captureRecorded: true, capturedSinceCommit: 4, remoteSessionId: 'server-1' } },
    ],
  });
  expect(detail?.turns[1]?.completedAt).toBeUndefined();
});

test('the logs of WorkBuddy are its own', () => {
  const log = logOf([{ type: 'message', role: 'USER', content: 'Hi' }], { agentId: 'workbuddy' });
  expect(parseCodebuddySessionJsonl(log)?.summary).toMatchObject({
    agentId: 'workbuddy',
    agentName: 'WorkBuddy',
    projectName: 'workbuddy',
  });
});

describe('user messages that the host writes itself', () => {
  test.each([
    ['starts no turn', [user('Go on', 1, { isMeta: true }), user('One')], [[]]],
    [
      'brings a recall to the turn that is open',
      [user('One'), user(recallOf('a'), 1, { isMeta: true })],
      [['a']],
    ],
    [
      'brings it to the next one once a tool has closed the turn',
      [
        user('One'),
        record('function_call_result', 2, {}),
        user(recallOf('a'), 3, { isMeta: true }),
        user('Two'),
      ],
      [[], ['a']],
    ],
  ])('%s', (_, records, recalled) => {
    const turns = outlineOf(parseCodebuddySessionJsonl(logOf(records)))?.turns;
    expect(turns?.map((turn) => turn.recalled)).toEqual(recalled);
  });
});

test('the title that the user gave stays', () => {
  const titles = [
    record('custom-title', 1, { customTitle: 'Mine' }),
    record('summary', 2, { summary: 'Summary' }),
    record('ai-title', 3, { aiTitle: 'Generated' }),
  ];
  expect(parseCodebuddySessionJsonl(logOf([user('Hi'), ...titles]))?.summary.title).toBe('Mine');
});

test('the plug-in’s own run is no session', () => {
  expect(parseCodebuddySessionJsonl(logOf([user(COMPRESSOR_PROMPT), assistant('Short.')]))).toBeNull();
});
