import { createKxClient } from '@workspace-ui/client/create-kx-client';
import { expect, test } from 'vitest';
import { describeMessage } from '../testing/scripted-bot';
import type { BotStreamEvent } from './bot-service';
import { classifyToolResult } from './classify-tool-result';
import { createHalvetBotService } from './create-halvet-bot-service';
import { buildReferencedMessage, extractReferenceUris, parseReferencesBlock } from './references-block';

const { signal } = new AbortController();
const serviceOver = (answer: (url: string) => Response) =>
  createHalvetBotService(
    createKxClient({ baseURL: 'http://server.test', fetch: async (url) => answer(decodeURIComponent(url)) }),
  );

async function decode(...events: [name: string, data: unknown][]) {
  const body = events.map(([event, data]) => `data: ${JSON.stringify({ event, data })}\n\n`).join('');
  const service = serviceOver(() => new Response(body, { headers: { 'content-type': 'text/event-stream' } }));
  const decoded: BotStreamEvent[] = [];
  for await (const event of service.stream({ sessionId: 's', text: 'Q', attachments: [] }, signal))
    decoded.push(event);
  return decoded;
}

test('Results answer the oldest call, and whole reasoning does not repeat its deltas', async () => {
  const events = await decode(
    ['reasoning_delta', 'Hm'],
    ['reasoning', 'Hm'],
    ['tool_call', 'search({"q":1})'],
    ['tool_call', 'read(oops)'],
    ['tool_result', 'Error: no'],
    ['tool_result', 'errors: 0'],
    ['tool_result', 'stray'],
  );
  expect(events).toMatchObject([
    { type: 'reasoning', delta: true },
    { part: { name: 'search', input: { q: 1 } } },
    { part: { name: 'read', input: { raw: 'oops' } } },
    { id: expect.stringMatching(/-0$/), isError: true },
    { id: expect.stringMatching(/-1$/), isError: false },
  ]);
  await expect(decode(['response', { error: 'Quota' }])).rejects.toThrow('Quota');
});

test('A history keeps every record without an id, and the archived copy of a repeated one', async () => {
  const lines = (...records: object[]) =>
    Response.json({ result: records.map((each) => JSON.stringify({ role: 'user', ...each })).join('\n') });
  const service = serviceOver((url) => {
    if (url.includes('/api/v1/sessions/'))
      return Response.json({ result: { uri: 'halvet://s/', commit_count: 1 } });
    if (url.includes('archive_001')) return lines({ content: 'a' }, { id: 'x', content: 'archived' });
    return lines({ content: 'b' }, { id: 'x', content: 'live' }, { content: 'c' });
  });
  const messages = await service.loadMessages('s', signal);
  expect(messages.map(describeMessage)).toEqual(['user: a', 'user: archived', 'user: b', 'user: c']);
  expect(await service.loadMessages('s', signal)).toEqual(messages);
});

test.each(['{"result":null}', '<p>Sign in'])(
  'The answer %s is neither a list, a history nor a commit',
  async (body) => {
    const service = serviceOver(() => new Response(body));
    await expect(service.listSessions(signal)).rejects.toThrow();
    await expect(service.createSession(signal)).rejects.toThrow();
    await expect(service.loadMessages('s', signal)).rejects.toThrow();
    await expect(service.commitSession?.('s', signal)).rejects.toThrow();
  },
);

test('References survive backticks, and a line break in one is refused', () => {
  const reference = { uri: 'halvet://resources/a``b/', name: 'a``b', type: 'directory' } as const;
  const message = buildReferencedMessage('Why?', [reference, { ...reference, type: 'file' }]);
  expect(parseReferencesBlock(message)).toEqual({ query: 'Why?', references: [reference] });
  expect(parseReferencesBlock(message.replaceAll('```', '````'))).toBeUndefined();
  expect(extractReferenceUris(message.replaceAll('```', '````'))).toEqual([reference.uri]);
  expect(() => buildReferencedMessage('', [{ ...reference, uri: 'halvet://a\nb' }])).toThrow('reference URI');
});

test.each([
  ['remember', 'Stored 2 message(s) and committed for memory extraction.', { written: true }],
  ['remember', { ok: false, memory_write: 1 }, { written: false, failed: true }],
  ['x_memory_commit', '{"task_id":"t","status":"accepted"}', { written: false, taskId: 't' }],
  [
    'x_memory_commit',
    { result: { task_id: 't', status: 'completed' } },
    { written: true, completedTaskId: 't' },
  ],
  ['search', { status: 'completed' }, { written: false }],
])('The result of %s, %j, is classified', (name, output, expected) => {
  expect(classifyToolResult({ name, output })).toEqual(expected);
});

test.each([
  ['SKIPPED', { written: false, failed: true }],
  ['completed', { written: true, completedTaskId: 't' }],
])('The status %s beside a result decides for the task in its content', (resultStatus, expected) => {
  const result = { name: 'remember', output: 'ok', content: [{ text: '{"task_id":"t"}' }], resultStatus };
  expect(classifyToolResult(result)).toEqual(expected);
});
