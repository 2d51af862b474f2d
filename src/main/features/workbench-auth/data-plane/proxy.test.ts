import type { ServerResponse } from 'node:http';
import { httpFetch } from '@desktop-kit/services/http-client';
import { type ProxyStreamFrame, REPLACED_FILE_HEADER } from '@shared/proxy';
import { type LoopbackServer, startLoopbackServer } from '@testing/loopback-server';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { DataFetch } from './data-fetch';
import { prepareProxyRequest, proxyDataPlaneFetch, streamDataPlaneFetch } from './proxy';

let server: LoopbackServer;
let result: (response: ServerResponse) => unknown;
beforeAll(async () => {
  server = await startLoopbackServer((_request, response) => result(response));
});
afterAll(() => server.close());

const dataFetch: DataFetch = (path, { isStream: _, ...init }) => httpFetch(server.origin + path, init);

test.each([
  ['HTTPS://other.test/a/b?c=1#d', '/a/b?c=1'],
  ['api/x', '/api/x'],
  ['', '/'],
])('the path %o is asked of the active server as %s', (path, expected) => {
  expect(prepareProxyRequest({ method: 'get', path })[0]).toBe(expected);
});

test('only what belongs to the request is sent on', () => {
  const headers = {
    HOST: 'x',
    Origin: 'x',
    'Content-Length': '3',
    'X-Mine': 'y',
    [REPLACED_FILE_HEADER]: 'a',
  };
  const request = { path: '/', headers, body: 'abc' };
  expect(prepareProxyRequest({ ...request, method: 'post' })[1]).toEqual({
    method: 'POST',
    headers: { 'X-Mine': 'y' },
    body: 'abc',
  });
  expect(prepareProxyRequest({ ...request, method: 'head' })[1]).not.toHaveProperty('body');
});

const bytes = (...values: number[]) => Buffer.from(values);
test.each([
  ['a Word file', 'application/vnd.openxmlformats-officedocument', bytes(0x50, 0x4b, 0xff, 0), 'bodyBase64'],
  ['Chinese text in GBK', 'text/plain', bytes(0xd6, 0xd0), 'bodyBase64'],
  ['text with a byte-order mark', 'text/plain', bytes(0xef, 0xbb, 0xbf, 0x61), 'bodyBase64'],
  ['a small picture', 'image/png', bytes(0x61), 'bodyBase64'],
  ['a drawing', 'image/svg+xml', Buffer.from('<svg/>'), 'bodyText'],
  ['text without a type', '', Buffer.from('记忆'), 'bodyText'],
] as const)('%s arrives as it was sent', async (_, type, content, form) => {
  result = (response) => {
    if (type) response.setHeader('content-type', type);
    response.setHeader('set-cookie', 'session=secret').statusCode = 404;
    return content;
  };
  const response = await proxyDataPlaneFetch(dataFetch, { method: 'GET', path: '/' });
  const encoding = form === 'bodyText' ? 'utf8' : 'base64';
  expect(Buffer.from(response[form]!, encoding)).toEqual(content);
  expect(response.status).toBe(404);
  expect(JSON.stringify(response)).not.toContain('secret');
});

test('the page gets a large file while it arrives, and can stop it', async () => {
  const closed = vi.fn();
  result = (response) => {
    response.on('close', closed);
    response.writeHead(200, { 'content-type': 'application/zip', 'content-length': 5_000_000 });
    response.write('first');
  };
  const request = { method: 'GET', path: '/' };
  const { bodyStream } = await proxyDataPlaneFetch(dataFetch, request, { streamsFiles: true });
  const reader = bodyStream!.getReader();
  expect(Buffer.from((await reader.read()).value!).toString()).toBe('first');
  expect(closed).not.toHaveBeenCalled();
  await reader.cancel();
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
});

function openStream() {
  const seen: (ProxyStreamFrame | string)[] = [];
  const cancel = streamDataPlaneFetch(
    dataFetch,
    { method: 'GET', path: '/' },
    {
      next: (frame) => seen.push(frame),
      error: (error) => seen.push((error as Error).message),
      complete: () => seen.push('complete'),
    },
  );
  return { seen, cancel };
}

test('each piece of a stream goes out as it arrives, and the end follows the last', async () => {
  let response!: ServerResponse;
  result = (opened) => {
    response = opened;
    response.flushHeaders();
  };
  const { seen } = openStream();
  await vi.waitFor(() => expect(seen).toMatchObject([{ type: 'headers', status: 200 }]));
  for (const text of ['one', 'two']) {
    response.write(text);
    const chunkBase64 = Buffer.from(text).toString('base64');
    await vi.waitFor(() => expect(seen.at(-1)).toEqual({ type: 'chunk', chunkBase64 }));
  }
  response.end();
  await vi.waitFor(() => expect(seen.slice(3)).toEqual([{ type: 'end' }, 'complete']));
});

test('a stream that was cancelled ends at the server and says nothing more', async () => {
  const closed = vi.fn();
  result = (response) => {
    response.on('close', closed);
    response.write('one');
  };
  const { seen, cancel } = openStream();
  await vi.waitFor(() => expect(seen).toHaveLength(2));
  cancel();
  cancel();
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
  expect(seen).toHaveLength(2);
});

test('a stream that breaks off says why', async () => {
  result = (response) => {
    response.write('one');
    setTimeout(() => response.destroy(), 20);
  };
  const { seen } = openStream();
  await vi.waitFor(() => expect(seen.at(-1)).toBe('连接被服务器中断'));
});
