/*
 * Tests the service through a real client whose `fetch` is replaced by a function from URL to
 * response, so requests, decoding and conversion run together. Streams are built from event pairs,
 * and histories from lines of JSON picked by parts of the URL. The last tests call the references
 * block and the tool result classifier directly.
 */
import { createKxClient } from '@workspace-ui/client/create-kx-client';
import { expect, test, vi } from 'vitest';
import type { BotStreamEvent } from '../../options/bot-service';
import {
  buildReferencedMessage,
  extractReferenceUris,
  parseReferencesBlock,
} from '../../texts/references-block';
import { describeMessage } from '../testing/scripted-bot';
import { classifyToolResult } from './classify-tool-result';
import { createHalvetBotService } from './create-halvet-bot-service';

/**
 * Never aborted, so every test can share it.
 */
const { signal } = new AbortController();
/**
 * URLs are decoded first, so that the answers can look for plain pieces such as `archive_001`,
 * however the client encodes them.
 */
const serviceOver = (answer: (url: string) => Response) =>
  createHalvetBotService(
    createKxClient({ baseURL: 'http://server.test', fetch: async (url) => answer(decodeURIComponent(url)) }),
  );

/**
 * Sends the events as one event stream body, where a blank line ends each event, and collects what
 * the service yields. An error thrown by the decoder rejects the returned promise.
 */
async function decode(...events: [name: string, data: unknown][]) {
  const body = events.map(([event, data]) => `data: ${JSON.stringify({ event, data })}\n\n`).join('');
  const service = serviceOver(() => new Response(body, { headers: { 'content-type': 'text/event-stream' } }));
  const decoded: BotStreamEvent[] = [];
  for await (const event of service.stream({ sessionId: 's', text: 'Q', attachments: [] }, signal))
    decoded.push(event);
  return decoded;
}

// Seven events go in and five come out: the whole `reasoning` is dropped after its delta, and
// `stray` finds no open call. `Error: no` is an error, but `errors: 0` is not, because the word
// has to end after `error`.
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
  // The array must match in length too, so an extra event would fail here. The ids end in the
  // number of the call, which shows that the first result went to `search` and the second to
  // `read`.
  expect(events).toMatchObject([
    { type: 'reasoning', delta: true },
    { part: { name: 'search', input: { q: 1 } } },
    { part: { name: 'read', input: { raw: 'oops' } } },
    { id: expect.stringMatching(/-0$/), isError: true },
    { id: expect.stringMatching(/-1$/), isError: false },
  ]);
  // A `response` that carries an error ends the stream by throwing, not with a `complete` event.
  await expect(decode(['response', { error: 'Quota' }])).rejects.toThrow('Quota');
});

// With one commit, the archive is read before the live lines. The live `x` comes second and is
// dropped, while the three records without an id all stay.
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
  // A second load must give equal messages, so records without an id have to get the same ids each
  // time.
  expect(await service.loadMessages('s', signal)).toEqual(messages);
});

test('A damaged line leaves a gap, and the messages around it are read', async () => {
  const line = (content: string) => JSON.stringify({ id: content, role: 'user', content });
  // The torn line and the `null` line are both unreadable and stand next to each other, so they
  // produce one notice, shown as `system: `, and not two.
  const service = serviceOver((url) =>
    Response.json({
      result: url.includes('/api/v1/sessions/')
        ? { uri: 'halvet://s', commit_count: 0 }
        : [line('a'), '{"id":"x","role":"us', 'null', line('b')].join('\n'),
    }),
  );
  const messages = await service.loadMessages('s', signal);
  expect(messages.map(describeMessage)).toEqual(['user: a', 'system: ', 'user: b']);
});

test('A commit while the history loads moves no message out of sight, and a lost archive leaves a gap', async () => {
  const reads: string[] = [];
  const line = (content: string) =>
    Response.json({ result: JSON.stringify({ id: content, role: 'user', content }) });
  // The commit count is 2 until the live messages have been read, and 3 afterwards. That makes the
  // loader read the live messages and the session once more before it trusts the count. Archive 2
  // and the live messages answer 404: the lost archive becomes a gap, while missing live messages
  // just count as none.
  const service = serviceOver((url) => {
    const wasRead = reads.includes('live');
    if (url.includes('/api/v1/sessions/'))
      return Response.json({ result: { uri: 'halvet://s/', commit_count: wasRead ? 3 : 2 } });
    if (url.includes('archive_001')) return line('first');
    if (url.includes('archive_003')) return line('just committed');
    if (!url.includes('archive_')) reads.push('live');
    return Response.json({ error: { code: 'NOT_FOUND' } }, { status: 404 });
  });
  const messages = await service.loadMessages('s', signal);
  expect(messages.map(describeMessage)).toEqual(['user: first', 'system: ', 'user: just committed']);
});

// The number is the place that holds the stored copy: 0 for the live messages, 2 for the newest
// archive. In the second row, 17:05:00.12 at +08:00 is the same moment as 09:05:00.120Z, so times
// have to be compared as moments and not as texts. The third row is a minute later.
test.each([
  ['the live messages', 0, '2025-03-07T09:05:00.120Z', true],
  ['the newest archive, in another notation', 2, '2025-03-07T17:05:00.12+08:00', true],
  ['another turn of the same text', 0, '2025-03-07T09:06:00.000Z', false],
])('A message whose save was not answered is looked for in %s', async (_, archive, created_at, expected) => {
  // The id and the content differ from the message looked for, since only role, turn and time
  // decide.
  const stored = JSON.stringify({ id: 'own', role: 'user', turn_id: 't', created_at, content: 'Q' });
  const service = serviceOver((url) => {
    if (url.includes('/api/v1/sessions/'))
      return Response.json({ result: { uri: 'halvet://s', commit_count: 2 } });
    // True for exactly one of the two places: with 0, every URL but that of `archive_002` gets the
    // record, and with 2 only that one does. The broken first line shows that the search skips an
    // unreadable record.
    return Response.json({
      result: url.includes('archive_002') === (archive === 2) ? `{"id\n${stored}` : '',
    });
  });
  const sent = {
    id: 'local',
    turnId: 't',
    role: 'user',
    createdAt: '2025-03-07T09:05:00.120Z',
    parts: [],
  } as const;
  expect(await service.hasMessage?.('s', sent, signal)).toBe(expected);
});

// Fake timers let the full 60 seconds of the read limit pass at once.
test('a server that never answers is reported as such, and not as an abort', async () => {
  vi.useFakeTimers();
  // The desktop's fetch doesn't pass on the reason of an abort.
  const fetch = (_: unknown, { signal }: RequestInit = {}) =>
    new Promise<never>((_resolve, reject) => {
      // Rejects with a bare abort, so the expected code can only come from the time limit's own
      // reason.
      signal?.addEventListener('abort', () => reject(new DOMException('Aborted', 'AbortError')));
    });
  const service = createHalvetBotService(createKxClient({ baseURL: 'http://server.test', fetch }));
  // The handler is attached before the clock moves, so the rejection is never unhandled. The error
  // becomes the value that is checked below.
  const loading = service.loadMessages('s', signal).catch((error) => error);
  // The async form also lets pending promises run between timers, which the request needs to get
  // as far as `fetch`.
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(await loading).toMatchObject({ code: 'BOT_NO_ANSWER' });
});

// Both bodies arrive with status 200, so only their content tells that they are no answer. Each
// call must reject, or an empty list or history would pass for a real one.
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

// The two references share a URI, and only the first comes back. With longer fences the block no
// longer parses as a whole, but its URIs can still be found.
test('References survive backticks, and a line break in one is refused', () => {
  const reference = { uri: 'halvet://resources/a``b/', name: 'a``b', type: 'directory' } as const;
  const message = buildReferencedMessage('Why?', [reference, { ...reference, type: 'file' }]);
  expect(parseReferencesBlock(message)).toEqual({ query: 'Why?', references: [reference] });
  expect(parseReferencesBlock(message.replaceAll('```', '````'))).toBeUndefined();
  expect(extractReferenceUris(message.replaceAll('```', '````'))).toEqual([reference.uri]);
  expect(() => buildReferencedMessage('', [{ ...reference, uri: 'halvet://a\nb' }])).toThrow('reference URI');
});

// The rows cover a stored sentence, a failure that outweighs a write count, a running and a
// completed task, and a tool that has nothing to do with memory, whose `completed` says nothing.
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
  // `toEqual` ignores properties that are undefined, so the rows list only the fields that are
  // set.
  expect(classifyToolResult({ name, output })).toEqual(expected);
});

// The task id sits in a JSON text inside the content array and has no status of its own. The
// upper-case `SKIPPED` also shows that case does not matter.
test.each([
  ['SKIPPED', { written: false, failed: true }],
  ['completed', { written: true, completedTaskId: 't' }],
])('The status %s beside a result decides for the task in its content', (resultStatus, expected) => {
  const result = { name: 'remember', output: 'ok', content: [{ text: '{"task_id":"t"}' }], resultStatus };
  expect(classifyToolResult(result)).toEqual(expected);
});
