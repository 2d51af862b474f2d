/*
 * Checks how logged tool activities become call records, recalled memories and memory changes. The
 * helpers build rows for a call and its completion, and `callsOf` passes them to
 * `parseKxMcpCallsForInbound` as one message's activities. The tests thus cover the recognition of
 * calls, the reading of their output and the summaries as well, through the one function that
 * joins them.
 */
import { activity, activityRows } from '@main/features/activity/testing/journal';
import { expect, test } from 'vitest';
import { parseKxMcpCallsForInbound } from './tool-calls';

const called = (detail: object, columns = {}) => activity(1, 'agent.tool_called', detail, columns);
/**
 * Uses the tool id `t` unless told otherwise. A call must carry the same id to be joined with this
 * completion.
 */
const completed = (detail: object) => activity(1, 'agent.tool_completed', { toolId: 't', ...detail });

/**
 * Passes no separate completion rows, so completions are found among the activities themselves.
 * The fixed time text keeps the results independent of clocks and time zones.
 */
function callsOf(...rows: ReturnType<typeof activity>[]) {
  return parseKxMcpCallsForInbound(activityRows(...rows), () => 'then', []);
}

// The last column holds the fields that must appear in the call, or undefined if the activity must
// not be listed. In the prefixed case the server name ends at the first double underscore after
// it, so `my_srv` keeps its single underscore and `tool__x` its double one.
test.each<[string, object, string, object | undefined]>([
  [
    'wrapped',
    {
      tool: 'call_mcp_tool',
      input: { ServerName: 'quorindale', ToolName: 'quorindale_search', Arguments: { query: 'deploy' } },
    },
    '',
    {
      toolName: 'quorindale_search',
      serverName: 'quorindale',
      mode: 'read',
      scope: 'quorindale',
      summary: 'deploy',
    },
  ],
  [
    'named by its summary',
    { input: '{"uri":"x"}' },
    'MCP Tool quorindale_read',
    { toolName: 'quorindale_read', targetUri: 'x' },
  ],
  [
    'prefixed',
    { toolName: 'mcp__my_srv__tool__x' },
    '',
    { serverName: 'my_srv', toolName: 'tool__x', mode: 'action' },
  ],
  [
    'labelled',
    { itemType: 'mcpToolCall', toolLabel: 'github · list_issues' },
    '',
    { serverName: 'github', toolName: 'list_issues' },
  ],
  ["the agent's own", { toolName: 'Bash', input: 'ls' }, '', undefined],
])('a tool call, %s', (_, detail, summary, call) => {
  const { mcpCalls } = callsOf(called(detail, { summary }));
  // Comparing the whole list also proves that the agent's own `Bash` call leaves no record at all.
  expect(mcpCalls).toEqual(call ? [expect.objectContaining(call)] : []);
});

// An empty completion still ends its call, and an error decides the status even when there is
// partial output. The last output is broken JSON, so its text must be recovered piece by piece:
// the unicode escape becomes `i`, and the escaped quote doesn't end the text.
test.each<[string, ReturnType<typeof activity>[], object]>([
  ['still running', [], { status: 'running' }],
  [
    'done without a word',
    [completed({ output: '', durationMs: 7 })],
    { status: 'ok', durationMs: 7, outputText: undefined },
  ],
  [
    'failed',
    [completed({ output: 'half', error: 'no' })],
    { status: 'error', errorText: 'no', outputText: 'half' },
  ],
  [
    'answered in blocks',
    [completed({ output: '[{"type":"text","text":"hello"}]' })],
    { outputText: 'hello' },
  ],
  // The harness cuts long outputs, in the middle of their JSON.
  [
    'answered at length',
    [completed({ output: String.raw`[{"type":"text","text":"line1\nl\u0069ne2 \"q` })],
    { outputText: 'line1\nline2 "q' },
  ],
])('a call that has %s', (_, rows, call) => {
  // The call itself has no output or error, so the outcome in each case comes from the completion
  // row or its absence.
  const { mcpCalls } = callsOf(called({ toolName: 'quorindale_list', toolId: 't' }), ...rows);
  expect(mcpCalls[0]).toMatchObject(call);
});

// Running the same search twice shows that the memories are merged while each call keeps its own
// count of 1. The blank line between `tabs` and `dark` is dropped from the content.
test('what searches find is listed once, each with its lines', () => {
  const output =
    'Found 1\n- [preferences, ranking score=0.82] halvet://~/memories/preferences/editor.md\n  tabs\n\n  dark';
  const search = called({ toolName: 'quorindale_find', output });
  const { mcpCalls, mcpRecalledItems } = callsOf(search, search);
  expect(mcpRecalledItems).toMatchObject([
    { title: 'editor', memoryType: 'preferences', score: 0.82, content: 'tabs\ndark' },
  ]);
  expect(mcpCalls.map(({ hitsCount }) => hitsCount)).toEqual([1, 1]);
});

// The rows go from a topic, which is turned into a preferences path, to an explicit URI, to
// neither. The last needs a made-up URI, which ends in the call's id `t`.
test.each([
  [
    'quorindale_remember',
    { topic: 'coffee', content: 'no sugar' },
    'halvet://~/memories/preferences/coffee.md',
    'coffee',
    'preferences',
    'no sugar',
  ],
  [
    'quorindale_write',
    { uri: 'halvet://~/memories/soul.md' },
    'halvet://~/memories/soul.md',
    'soul',
    'soul',
    '通过 quorindale_write 沉淀记忆',
  ],
  [
    'quorindale_write',
    {},
    'hollowmere://quorindale_write/t',
    '偏好更新',
    'other',
    '通过 quorindale_write 沉淀记忆',
  ],
])('%s with %o changes memory', (toolName, input, uri, fileName, memoryCategory, summary) => {
  // The completion has neither output nor error, which is enough for a write to count as done.
  const { mcpWriteChanges } = callsOf(called({ toolName, input, toolId: 't' }), completed({}));
  expect(mcpWriteChanges).toEqual([
    expect.objectContaining({ uri, fileName, memoryCategory, summary, op: 'update' }),
  ]);
});

// Both cases name a URI, so only the status of the call can keep the change out of the list.
test.each([
  ['failed', [completed({ error: 'no space' })]],
  ['has not ended', []],
])('a write that %s changes no memory', (_, ends) => {
  const call = called({
    toolName: 'quorindale_write',
    input: { uri: 'halvet://~/memories/a.md' },
    toolId: 't',
  });
  expect(callsOf(call, ...ends).mcpWriteChanges).toEqual([]);
});

// In the last row the blank `uri` hides `target_uri`, so the summary comes from the reason. A
// limit given as text isn't shown as a count.
test.each([
  ['list_chat_messages', { limit: 20 }, '最近 20 条'],
  ['list_chat_messages', { limit: '20' }, '读取上下文消息'],
  ['send_message', { text: ' two\n words ' }, 'two words'],
  ['react_to_message', {}, '添加表情回应'],
  ['read_quorindale_session_context', { query: 'pier' }, '检索历史：pier'],
  ['task_stop', { title: 'report' }, 'report'],
  ['anything', { uri: ' ', target_uri: 'not looked at', reason: 'because' }, 'because'],
])('%s with %o is summarised as "%s"', (toolName, input, summary) => {
  // Naming a tool server makes each of these an MCP call. Without it, tools such as `send_message`
  // would give no record and the lookup of the first call would fail.
  expect(callsOf(called({ toolServer: 'harness', toolName, input })).mcpCalls[0]!.summary).toBe(summary);
});
