import { type LoopbackServer, startLoopbackServer } from '@testing/loopback-server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { testQuorindaleConnection } from './check-connection';

type Answer = [status: number, body: unknown];
const HEALTHY: Answer = [200, { status: 'ok', result: { status: 'ok', version: '2.1', user_id: 'ann' } }];
const LISTING: Answer = [200, { status: 'ok', result: [] }];
const NOT_JSON = '该地址未返回有效的 Quorindale JSON 响应，请检查 Base URL';

let server: LoopbackServer;
let answers: Answer[] = [];
beforeAll(async () => {
  server = await startLoopbackServer((_request, response) => {
    const [status, body] = answers.shift()!;
    response.statusCode = status;
    return body;
  });
});
afterAll(() => server.close());

const probe = (...given: Answer[]) => {
  answers = given;
  server.received.length = 0;
  return testQuorindaleConnection({ baseUrl: server.origin, apiKey: ' kq-1 ' });
};

test('a good key returns the details of the server', async () => {
  expect(await probe(HEALTHY, LISTING)).toEqual({
    ok: true,
    status: 200,
    message: '连接校验通过，服务状态与目录访问权限正常',
    kind: 'self-hosted',
    serverVersion: '2.1',
    userId: 'ann',
    accountId: undefined,
  });
  expect(server.received.map(({ url }) => url)).toEqual([
    '/health',
    '/api/v1/fs/ls?uri=halvet%3A%2F%2F~%2F&node_limit=1&output=agent',
  ]);
  expect(server.received[1]?.headers.authorization).toBe('Bearer kq-1');
});

test.each<[string, Answer[], number, string]>([
  ['the key at the door', [[403, '']], 403, 'API Key 无效或无访问权限'],
  ['a server in trouble', [[502, '']], 502, '服务健康检查失败（HTTP 502）'],
  ['a page in place of a response', [[200, '<html>']], 200, NOT_JSON],
  ['another product', [[200, {}]], 200, '目标服务不是有效的 Quorindale 实例，请确认 Base URL 正确'],
  ['the key at the listing', [HEALTHY, [401, '']], 401, 'API Key 鉴权失败，请检查密钥是否有效'],
  ['the listing', [HEALTHY, [500, '']], 500, '目录权限校验失败（HTTP 500）'],
  [
    'the listing, with status 200',
    [HEALTHY, [200, { status: 'error', error: { message: 'no' } }]],
    200,
    'no',
  ],
  [
    'the gateway, with status 200',
    [HEALTHY, [200, { ResponseMetadata: { Error: { Code: 'AccessDenied' } } }]],
    200,
    '目录权限校验未通过，请确认 API Key 具备读取权限',
  ],
])('refused: %s', async (_, given, status, message) => {
  expect(await probe(...given)).toEqual({ ok: false, status, message });
});

test('a connection without a response has no status, and its time-out covers both requests', async () => {
  const warnings: string[] = [];
  const logger = { warn: (message: string) => warnings.push(message) };
  const silent = await startLoopbackServer(({ url }) => (url === '/health' ? HEALTHY[1] : undefined));
  const test = { baseUrl: silent.origin, apiKey: 'kq-1', timeoutMs: 300 };
  expect(await testQuorindaleConnection(test, logger)).toEqual({
    ok: false,
    message: '连接超时，请检查服务地址或网络连通性',
  });
  silent.close();
  const refused = await testQuorindaleConnection(test, logger);
  expect(refused).toEqual({
    ok: false,
    message: expect.stringContaining('无法连接到服务：连接被拒绝'),
  });
  expect(warnings).toHaveLength(2);
});

test('a key that is invalid in a header is never revealed', async () => {
  const warnings: string[] = [];
  const input = { baseUrl: server.origin, apiKey: 'kq-secret\nline' };
  const result = await testQuorindaleConnection(input, { warn: (message) => warnings.push(message) });
  expect(result.ok).toBe(false);
  expect(JSON.stringify([result, warnings])).not.toContain('secret');
});

test.each([
  ['an address without a scheme', (origin: string) => origin.replace('http://', ''), 'http:// 或 https://'],
  ['https to a plain port', (origin: string) => origin.replace('http', 'https'), 'TLS 握手失败'],
])('%s is explained in one sentence', async (_, addressOf, sentence) => {
  const server = await startLoopbackServer(() => 'ok');
  const { message } = await testQuorindaleConnection({ baseUrl: addressOf(server.origin), apiKey: 'kq-1' });
  server.close();
  expect(message).toContain(sentence);
});
