import { expect, test, vi } from 'vitest';
import { createKxClient } from './create-kx-client';
import { EventDecoder } from './event-stream';
import type { ClientStream, SseEvent } from './kx-client';

const request = { method: 'POST', path: '/bot/v1/chat/stream', body: {} };

/** An event stream that the test feeds byte by byte. */
function liveStream(signal?: AbortSignal) {
  let body!: ReadableStreamDefaultController<Uint8Array>;
  const cancel = vi.fn();
  const stream = new ReadableStream<Uint8Array>({
    start(controller) {
      body = controller;
    },
    cancel,
  });
  const response = new Response(stream, { headers: { 'content-type': 'text/event-stream; charset=utf-8' } });
  const client = createKxClient({ fetch: async () => response, signal });
  return { opened: client.stream(request), body, cancel };
}

async function readAll(stream: ClientStream): Promise<SseEvent[]> {
  const events: SseEvent[] = [];
  for await (const event of stream) events.push(event);
  return events;
}

const bytes = (text: string) => new TextEncoder().encode(text);

test.each([
  ['lines that end in any way', ['data: a\r\ndata:b\n\ndata:  c\r\r'], ['a\nb', ' c']],
  ['CR and LF in two chunks', ['data: a\r', '\ndata: b\r', '\n', '\r\n'], ['a\nb']],
  ['a last event without an empty line', ['data: a'], ['a']],
  ['comments and waiting times alone', [': ping\n\nretry: 5\n\nfoo\n\n'], []],
  ['an event without data', ['event: done\n\n'], ['']],
])('%s', (_, chunks, expected) => {
  const events = new EventDecoder();
  const read = [...chunks.flatMap((chunk) => events.push(chunk)), ...events.end()];
  expect(read.map(({ data }) => data)).toEqual(expected);
});

test('all fields of an event are read', () => {
  const [event] = new EventDecoder().push('id: 7\nid\nevent: step\nretry: 30ms\nretry: x\ndata\n\n');
  expect(event).toEqual({ data: '', id: '', event: 'step', retry: 30 });
});

test('a character may come in two chunks', async () => {
  const { opened, body } = liveStream();
  const message = bytes('data: 好\n\n');
  body.enqueue(message.slice(0, 7));
  body.enqueue(message.slice(7));
  body.close();
  expect(await readAll(await opened)).toEqual([{ data: '好' }]);
});

test.each(['its own abort', "the caller's signal"])('%s ends a stream quietly, for good', async (way) => {
  const caller = new AbortController();
  const { opened, body, cancel } = liveStream(caller.signal);
  const stream = await opened;
  const read: string[] = [];
  body.enqueue(bytes('data: a\n\ndata: b\n\n'));
  for await (const { data } of stream) {
    read.push(data);
    if (way === 'its own abort') stream.abort();
    else caller.abort();
  }
  expect(read).toEqual(['a']);
  expect(cancel).toHaveBeenCalledOnce();
  expect(await readAll(stream)).toEqual([]);
});

test('an abort ends a read that waits', async () => {
  const { opened } = liveStream();
  const stream = await opened;
  const read = readAll(stream);
  stream.abort();
  expect(await read).toEqual([]);
});

test('a broken connection is reported', async () => {
  const { opened, body } = liveStream();
  const broken = new Error('reset');
  body.enqueue(bytes('data: a\n\n'));
  const read = readAll(await opened);
  setImmediate(() => body.error(broken));
  await expect(read).rejects.toMatchObject({ code: 'NETWORK_ERROR', cause: broken });
});

test('a reader that leaves early cancels the request', async () => {
  const { opened, body, cancel } = liveStream();
  body.enqueue(bytes('data: a\n\n'));
  for await (const _ of await opened) break;
  expect(cancel).toHaveBeenCalledOnce();
});

test.each([
  [
    { status: 'error', error: { code: 'BUSY', message: 'later' } },
    { code: 'BUSY', statusCode: 200 },
  ],
  [
    { fine: true },
    {
      code: 'UNEXPECTED_CONTENT_TYPE',
      message: '服务器没有返回事件流（application/json）',
      responseBody: { fine: true },
    },
  ],
])('%j instead of events fails', async (answer, expected) => {
  const client = createKxClient({ fetch: async () => Response.json(answer) });
  await expect(client.stream(request)).rejects.toMatchObject(expected);
});

test('an abort before the answer fails with the abort itself', async () => {
  const caller = new AbortController();
  const client = createKxClient({
    fetch: (_, init) =>
      new Promise((_resolve, reject) => {
        init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason));
      }),
  });
  const opening = client.stream({ ...request, options: { signal: caller.signal } });
  setImmediate(() => caller.abort('left'));
  await expect(opening).rejects.toBe('left');
});
