import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type CookieJarStore, SystemSessionService } from './session';

let server: Server;
let origin: string;
/** Releases the pending requests for /late. */
let answerLate = () => {};
beforeAll(async () => {
  server = createServer(async ({ url, headers }, response) => {
    if (url === '/late') {
      await new Promise<void>((resolve) => {
        answerLate = resolve;
      });
      response.setHeader('set-cookie', 'id=; Path=/; Max-Age=0');
    }
    if (url === '/in') {
      response.setHeader('set-cookie', ['id=1; Path=/; Max-Age=60', '__Host-members=x; Path=/; Secure']);
      response.writeHead(302, { location: '/' });
    }
    response.end(headers.cookie ?? 'nobody');
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

function memoryStore() {
  const texts = new Map<string, string>();
  const store: CookieJarStore = {
    load: async (partition) => texts.get(partition) ?? null,
    save: async (partition, text) => void texts.set(partition, text),
  };
  return { texts, store };
}

test('each partition has its own cookies, and keeps them over a restart', async () => {
  const { store } = memoryStore();
  const sessions = new SystemSessionService(store);
  const ann = await sessions.prepare('persist:ann', []);
  const answer = await ann.fetch(`${origin}/in`);
  expect([answer.status, await answer.text()]).toEqual([302, 'nobody']);
  await ann.flushCookies();

  const ask = async (service: SystemSessionService, partition: string) => {
    const session = await service.prepare(partition, []);
    return (await session.fetch(origin, { headers: { Cookie: 'id=forged' } })).text();
  };
  expect(await ask(new SystemSessionService(store), 'persist:ann')).toBe('id=1; __Host-members=x');
  expect(await ask(sessions, 'persist:ben')).toBe('nobody');
  expect(await ann.getCookies({ url: origin })).toMatchObject([
    { name: 'id', expirationDate: expect.any(Number) },
    { name: '__Host-members' },
  ]);

  await ann.clearStorageData();
  await ann.flushCookies();
  expect(await ask(new SystemSessionService(store), 'persist:ann')).toBe('nobody');
});

test('a late answer from before a login does not sign out again', async () => {
  const session = await new SystemSessionService().prepare('persist:ann', []);
  const before = answerLate;
  const late = session.fetch(`${origin}/late`);
  await vi.waitFor(() => expect(answerLate).not.toBe(before));
  await session.fetch(`${origin}/in`, {}, true);
  answerLate();
  await late;
  expect(await session.getCookies({ url: origin, name: 'id' })).toHaveLength(1);
});

test('new cookies are kept without being asked to, and a damaged jar is an empty one', async () => {
  const { texts, store } = memoryStore();
  texts.set('persist:ann', '{"half":');
  const session = await new SystemSessionService(store).prepare('persist:ann', []);
  await session.fetch(`${origin}/in`);
  await vi.waitFor(() => expect(texts.get('persist:ann')).toContain('__Host-members'), 3000);
});
