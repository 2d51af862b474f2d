/*
 * Checks how calls are grouped, how their tool names are summarised and which texts an expanded
 * card shows. The call factory supplies a successful read, so each case states only the fields it
 * depends on.
 */
import type { McpCallRecord } from '@shared/hollowmere';
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { McpCallCard } from './mcp-call-card';
import { groupMcpCalls, summarizeToolNames } from './mcp-calls';

// Screen queries search the whole document, so a card left mounted could satisfy or break the next
// case.
afterEach(cleanup);

const call = (own: Partial<McpCallRecord>): McpCallRecord => ({
  toolName: 'quorindale_find',
  scope: 'quorindale',
  mode: 'read',
  status: 'ok',
  summary: '',
  occurredAt: '',
  ...own,
});

test('calls are told apart by what they do to memory', () => {
  // The first call keeps the default mode 'read', which shows that the scope 'agent' alone makes
  // it an action.
  const [sent, written, found] = [call({ scope: 'agent' }), call({ mode: 'write' }), call({})];
  const groups = { actionCalls: [sent], kxWriteCalls: [written], kxReadCalls: [found] };
  expect(groupMcpCalls([found, written, sent])).toEqual(groups);
});

// The second case has five calls but four distinct tools: three names are listed, and the count
// says 4.
test.each([
  ['a b a c', 'a、b、c'],
  ['a b c b d', 'a、b、c 等 4 个工具'],
])('the tools of the calls %s', (names, summary) =>
  expect(summarizeToolNames(names.split(' ').map((toolName) => call({ toolName })))).toBe(summary),
);

// The last two columns list the texts that must appear and those that must be absent.
test.each<[string, Partial<McpCallRecord>, string[], string[]]>([
  [
    'failed in spite of its status',
    { errorText: 'refused' },
    ['失败', '错误信息（Error）', 'refused'],
    ['返回值（Output）'],
  ],
  ['took no time', { durationMs: 0 }, ['0ms', '（本地活动日志未记录该调用的返回正文）'], ['失败']],
  ['is unknown', { toolName: 'sing', inputPreview: '{}' }, ['{}'], ['（无入参）']],
])('a call that %s', (_, own, shown, hidden) => {
  render(<McpCallCard call={call(own)} callKey="k" isExpanded onToggle={vi.fn()} />);
  for (const text of shown) screen.getByText(text);
  for (const text of hidden) expect(screen.queryByText(text)).toBeNull();
});
