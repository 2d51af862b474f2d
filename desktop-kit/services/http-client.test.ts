import { startLoopbackServer } from '@testing/loopback-server';
import { expect, onTestFinished, test } from 'vitest';
import { httpFetch } from './http-client';

test.each([
  ['a read within the origin', 'GET', 302, 'own', true],
  ['a write that stays a write', 'POST', 307, 'own', true],
  ['a write that would become a read', 'POST', 302, 'own', false],
  ['a read to another origin', 'GET', 302, 'other', false],
  ['a write to another origin', 'POST', 308, 'other', false],
])('the redirect of %s', async (_, method, status, place, isFollowed) => {
  const other = await startLoopbackServer(() => 'ok');
  const own = await startLoopbackServer(({ url }, response) => {
    if (url === '/target') return 'ok';
    response.writeHead(status, { location: `${place === 'own' ? '' : other.origin}/target` }).end();
    return undefined;
  });
  onTestFinished(() => {
    own.close();
    other.close();
  });
  const response = await httpFetch(`${own.origin}/start`, {
    method,
    ...(method === 'POST' && { body: 'x' }),
  });
  expect(response.status).toBe(isFollowed ? 200 : status);
  expect(own.received.map((request) => request.method)).toEqual(isFollowed ? [method, method] : [method]);
  expect(other.received).toEqual([]);
});
