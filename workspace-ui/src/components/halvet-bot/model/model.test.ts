import { expect, test } from 'vitest';
import { type ActivityPart, elapsedActivityTime, groupActivityParts, splitPartRuns } from './activity-runs';
import type { HalvetBotMessage, ToolPart } from './bot-message';
import { foldToolResults } from './fold-tool-results';
import { insertStreamingItem, mergeTurnMessages, timestampSource } from './list-items';
import { buildMessageDebugJson } from './message-debug';

const answer = (id: string, fields?: Partial<HalvetBotMessage>): HalvetBotMessage => ({
  id,
  role: 'assistant',
  turnId: 't',
  parts: [{ type: 'text', text: id }],
  ...fields,
});
const question = (id: string) => answer(id, { role: 'user' });
const tool = (id: string, fields?: Partial<ToolPart>): ToolPart => ({
  type: 'tool',
  id,
  name: id,
  status: 'completed',
  ...fields,
});

test.each([
  ['one turn', [answer('a'), answer('b', { turnId: undefined })], undefined, 'a'],
  ['two turns', [answer('a'), answer('b', { turnId: 'u' })], undefined, 'a b'],
  ['a question in between', [answer('a'), question('q'), answer('b')], undefined, 'a q b'],
  ['a reply in between', [answer('a'), answer('b')], 1, 'a __streaming__ b'],
  ['a reply before the start', [answer('a')], -1, '__streaming__ a'],
  ['a reply beyond the end', [answer('a')], 99, 'a __streaming__'],
])('the rows of %s', (_, messages, insertIndex, ids) => {
  const items = insertStreamingItem(
    messages,
    insertIndex === undefined ? undefined : { parts: [], insertIndex },
  );
  expect(items.map(({ id }) => id).join(' ')).toBe(ids);
});

test('a reply has the row of the message that it becomes', () => {
  const growing = insertStreamingItem([question('q')], { id: 'a', parts: [] });
  const finished = insertStreamingItem([question('q'), answer('a')], undefined);
  expect(growing.map(({ id }) => id)).toEqual(finished.map(({ id }) => id));
});

test('a merged turn keeps the owner of each action, shows its last time and leaves its sources alone', () => {
  const messages = [
    answer('a', { createdAt: '1' }),
    answer('b', { createdAt: '2', action: { key: 'k' } }),
    answer('c', { interrupted: true }),
  ];
  const [merged] = mergeTurnMessages(messages);
  expect(merged).toMatchObject({ id: 'a', createdAt: '2', actions: [{ messageId: 'b' }], interrupted: true });
  expect(timestampSource(merged!).id).toBe('b');
  expect([merged!.parts.length, messages[0]!.parts.length]).toEqual([3, 1]);
});

test('questions and the last answer with text show a time', () => {
  const items = insertStreamingItem(
    [
      question('q'),
      answer('a'),
      answer('b', { turnId: 'u' }),
      answer('c', { turnId: 'v', parts: [tool('x')] }),
    ],
    undefined,
  );
  expect(items.filter(({ showsTime }) => showsTime).map(({ id }) => id)).toEqual(['q', 'b']);
});

test('the last result of a tool is folded into it, and a result without a call stays', () => {
  const parts = foldToolResults([
    tool('a'),
    { type: 'tool_result', id: 'a', output: 1 },
    { type: 'tool_result', id: 'a', output: 2, isError: true },
    { type: 'tool_result', id: 'b' },
  ]);
  expect(parts).toMatchObject([{ id: 'a', output: 2, status: 'error' }, { id: 'b' }]);
});

test('a group stays in one timeline, and its items stay together', () => {
  const parts = [tool('a', { groupId: '1' }), tool('b', { groupId: '2' }), tool('c', { groupId: '1' })];
  expect(splitPartRuns([parts[0]!, parts[1]!, { type: 'text', text: 'x' }, parts[2]!])).toEqual([
    { type: 'activity', parts },
    { type: 'text', text: 'x' },
  ]);
  expect(groupActivityParts(parts).map(({ id }) => id)).toEqual(['a', 'c', 'b']);
});

test.each<[ActivityPart[], number | undefined]>([
  [[tool('a', { status: 'running', startedAt: 4500 })], 65_000],
  [
    [tool('a', { startedAt: 0, completedAt: 1000 }), tool('b', { startedAt: 'never', completedAt: 3000 })],
    3000,
  ],
  [[tool('a', { durationMs: 400 }), tool('b', { durationMs: 300 })], undefined],
])('the elapsed time of run %#', (parts, elapsed) => {
  expect(elapsedActivityTime(parts, 70_000)).toBe(elapsed);
});

test('only the diagnostic record of a question lists the loaded messages', () => {
  const messages = [question('q'), answer('a')];
  const [ofQuestion, ofAnswer] = messages.map((message) =>
    JSON.parse(buildMessageDebugJson({ message, messages, isStreaming: false })),
  );
  expect(ofQuestion.messages).toMatchObject([{ message_id: 'q' }, { message_id: 'a' }]);
  expect(ofAnswer).not.toHaveProperty('messages');
});
