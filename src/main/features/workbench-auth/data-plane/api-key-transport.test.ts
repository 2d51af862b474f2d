import { gzipSync } from 'node:zlib';
import type { ResolvedApiKeyProfile } from '@main/features/credentials/credentials.service';
import { fake } from '@testing/fake';
import { type LoopbackServer, startLoopbackServer } from '@testing/loopback-server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fetchWithApiKey } from './api-key-transport';
import { buildApiKeyDataPlaneHeaders, buildEmailDataPlaneHeaders } from './request-headers';

const profile = fake<ResolvedApiKeyProfile>({
  kind: 'self-hosted',
  apiKey: 'kq-1',
  viaSshTunnel: true,
  extraHeaders: [],
});

let server: LoopbackServer;
let cutting: LoopbackServer;
beforeAll(async () => {
  server = await startLoopbackServer(() => 'ok');
  // A tunnel whose far end is gone accepts the connection and then drops it.
  cutting = await startLoopbackServer((_request, response) => void response.destroy());
});
afterAll(() => {
  server.close();
  cutting.close();
});

/** The first tunnel ends at the given address, a new one at the server. */
async function send(method: string, firstEnd: string, signal?: AbortSignal) {
  const opened: unknown[] = [];
  const resolveTransportBaseUrl = async (_profile: unknown, options: unknown) => {
    opened.push(options);
    return opened.length === 1 ? firstEnd : server.origin;
  };
  const request = { method, ...(method === 'POST' && { body: 'x' }), signal };
  const text = await fetchWithApiKey({ resolveTransportBaseUrl }, profile, '/x', request)
    .then((response) => response.text())
    .catch(() => 'failed');
  return { text, tunnels: opened.length, options: opened[1] };
}

test('a request is repeated over a new tunnel only when it can not arrive twice', async () => {
  const gone = await startLoopbackServer(() => '');
  gone.close();
  expect(await send('POST', gone.origin)).toMatchObject({
    text: 'ok',
    options: { forceReconnect: true, failedPort: Number(new URL(gone.origin).port) },
  });
  expect(await send('GET', cutting.origin)).toMatchObject({ text: 'ok', tunnels: 2 });
  expect(await send('POST', cutting.origin)).toMatchObject({ text: 'failed', tunnels: 1 });
  expect(await send('GET', gone.origin, AbortSignal.abort())).toMatchObject({ text: 'failed', tunnels: 1 });
});

test('a refused key stays a refusal, with the reason and what to do about it', async () => {
  const body = { status: 'error', error: { code: 'EXPIRED', message: 'Ended in May', request_id: 'r1' } };
  const refusing = await startLoopbackServer((_request, response) => {
    response.statusCode = 401;
    return body;
  });
  const credentials = { resolveTransportBaseUrl: async () => refusing.origin };
  const response = await fetchWithApiKey(credentials, profile, '/x', { method: 'GET' });
  refusing.close();
  const message = expect.stringMatching(/Ended in May.+重新填写 Key/);
  expect([response.status, await response.json()]).toEqual([
    401,
    { ...body, error: { ...body.error, message } },
  ]);
});

test('a refusal that unpacks to gigabytes is a refusal without a reason', async () => {
  const megabyte = gzipSync(Buffer.alloc(1024 * 1024, ' '));
  const refusing = await startLoopbackServer((_request, response) => {
    response.writeHead(401, { 'content-encoding': 'gzip' });
    for (let count = 0; count < 64; count++) response.write(megabyte);
    response.end();
  });
  const credentials = { resolveTransportBaseUrl: async () => refusing.origin };
  const before = process.memoryUsage().arrayBuffers;
  const response = await fetchWithApiKey(credentials, profile, '/x', { method: 'GET' });
  refusing.close();
  expect(await response.json()).toMatchObject({ error: { message: expect.stringContaining('HTTP 401') } });
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(32 * 1024 * 1024);
});

const identity = { Cookie: 'c', 'X-CSRF-Token': 't', 'V-Resource-Id': 'r', 'X-Quorindale-User': 'u' };
test.each([
  ['a hosted server', 'hosted-apikey', {}],
  [
    'a server of their own',
    'self-hosted',
    { cookie: 'c', 'x-csrf-token': 't', 'v-resource-id': 'r', 'x-quorindale-user': 'u' },
  ],
] as const)('callers decide who they are on %s: %o', (_, kind, passed) => {
  const extraHeaders = [
    { key: ' X-Mine ', value: 'profile' },
    { key: 'AUTHORIZATION', value: 'other' },
  ];
  const caller = { ...identity, authorization: 'forged', 'x-mine': 'caller', accept: 'text/event-stream' };
  const headers = buildApiKeyDataPlaneHeaders({ ...profile, kind, extraHeaders }, caller);
  expect(Object.fromEntries(headers)).toEqual({
    accept: 'text/event-stream',
    authorization: 'Bearer kq-1',
    'x-mine': 'profile',
    ...passed,
  });
});

test('an e-mail request carries the identity of its account alone', () => {
  const caller = { ...identity, accept: 'text/event-stream', 'x-mine': 'caller' };
  const expected = { accept: 'text/event-stream', 'x-mine': 'caller' };
  expect(Object.fromEntries(buildEmailDataPlaneHeaders('', null, caller))).toEqual(expected);
});
