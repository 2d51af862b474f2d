import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { ApiPaths } from '../api-paths';
import type { FetchFunction, RequestOptions } from '../kx-client';
import { withFailureReporting, withLocalFeedback } from './failure-reporting';
import { createFailureStore } from './failure-store';
import { schedulerFor } from './request-scheduler';
import { mergeConcurrency, normalizeServiceUrl, QueryKeys, RequestConcurrency } from './request-scope';
import {
  createScopedClient,
  hasDynamicIdentity,
  refreshListings,
  resolveRequestScope,
} from './scoped-client';

afterEach(() => vi.unstubAllGlobals());

const settled = () => new Promise((resolve) => setImmediate(resolve));

/** A fake server that responds on demand, and counts the requests in flight for each user. */
function slowServer() {
  const waiting: { url: string; user: string; answer(response?: Response): void }[] = [];
  const sent: { user: string; uri: string }[] = [];
  const inFlight = (user: string) => waiting.filter((request) => request.user === user).length;
  let most = 0;
  const fetch: FetchFunction = (url, init) =>
    new Promise((resolve) => {
      const user = new Headers(init?.headers).get('x-quorindale-user') ?? '';
      sent.push({ user, uri: url.split('uri=')[1] ?? '' });
      const request = {
        url,
        user,
        answer(response = Response.json({ result: url })) {
          waiting.splice(waiting.indexOf(request), 1);
          resolve(response);
        },
      };
      waiting.push(request);
      most = Math.max(most, inFlight(user));
    });
  return { fetch, waiting, sent, inFlight, mostInFlight: () => most };
}

function scoped(options: RequestOptions, queries = new QueryClient()) {
  const scheduler = schedulerFor(queries);
  return { queries, scheduler, client: createScopedClient(options, scheduler, RequestConcurrency) };
}

const list = (uri: string | number, options?: RequestOptions) => ({
  method: 'GET',
  path: ApiPaths.fsLs,
  query: { uri },
  options,
});

describe('lanes', () => {
  test('twenty folders at once are listed three at a time, in their order, for each user', async () => {
    const server = slowServer();
    const { client } = scoped({ fetch: server.fetch });
    const users = ['u1', 'u2'];
    const uris = Array.from({ length: 20 }, (_, i) => String(i));
    const listings = users.flatMap((userId) => uris.map((uri) => client.request(list(uri, { userId }))));
    await settled();
    expect(users.map(server.inFlight)).toEqual([3, 3]);
    while (server.waiting.length) {
      server.waiting[0]!.answer();
      await settled();
    }
    expect(server.mostInFlight()).toBe(3);
    for (const user of users) {
      expect(server.sent.filter((request) => request.user === user).map(({ uri }) => uri)).toEqual(uris);
    }
    expect(await Promise.all(listings)).toEqual(
      [...uris, ...uris].map((uri) => `${ApiPaths.fsLs}?uri=${uri}`),
    );
  });

  test('a listing given up while it waits never reaches the network', async () => {
    const server = slowServer();
    const { client } = scoped({ fetch: server.fetch });
    const leaving = new AbortController();
    const first = [1, 2, 3].map((uri) => client.request(list(uri)));
    const left = client.request(list('left', { signal: leaving.signal }));
    const last = client.request(list('last'));
    await settled();
    leaving.abort('closed');
    await expect(left).rejects.toBe('closed');
    await expect(client.request(list('late', { signal: leaving.signal }))).rejects.toBe('closed');
    for (let i = 0; i < 4; i++) {
      server.waiting[0]!.answer();
      await settled();
    }
    await Promise.all([...first, last]);
    expect(server.sent.map(({ uri }) => uri)).toEqual(['1', '2', '3', 'last']);
  });

  test('a stream leaves its lane once it is open', async () => {
    const open = () =>
      new Response(new ReadableStream(), { headers: { 'content-type': 'text/event-stream' } });
    const client = createScopedClient({ fetch: async () => open() }, schedulerFor(new QueryClient()), {
      '/events': 1,
    });
    const request = { method: 'GET', path: '/events' };
    await Promise.all([client.stream(request), client.stream(request)]);
  });

  test.each([0, -1, 2.5, Number.MAX_SAFE_INTEGER + 1])('a limit of %d is refused', (limit) => {
    expect(() => mergeConcurrency(RequestConcurrency, { [ApiPaths.fsLs]: limit })).toThrow(RangeError);
  });
});

describe('scopes', () => {
  test('equal connections share a scope, which shows no secret; another key is another scope', async () => {
    const { scheduler, queries } = scoped({});
    const fetch = async () => Response.json({});
    const scopeOf = async (options: RequestOptions, request?: RequestOptions) =>
      (await resolveRequestScope(scoped(options, queries).client, request, scheduler)).scope;
    const scope = await scopeOf({ fetch, apiKey: 'secret' });
    expect(await scopeOf({ fetch, apiKey: async () => ' secret ', baseURL: '/' })).toEqual(scope);
    expect(await scopeOf({ fetch, apiKey: 'secret' }, { apiKey: undefined })).toEqual(scope);
    expect(await scopeOf({ fetch, apiKey: 'secret' }, { apiKey: '' })).not.toEqual(scope);
    expect(await scopeOf({ fetch: async () => Response.json({}), apiKey: 'secret' })).not.toEqual(scope);
    expect(JSON.stringify(scope)).not.toContain('secret');
  });

  test('a resolved client stays with the identity it was resolved for', async () => {
    const users = ['u1', 'u2'];
    const server = slowServer();
    const { client, scheduler } = scoped({ fetch: server.fetch, userId: () => users.shift() });
    expect(hasDynamicIdentity(client)).toBe(true);
    expect(hasDynamicIdentity(client, { userId: 'u1' })).toBe(false);
    const resolved = await resolveRequestScope(client, undefined, scheduler);
    const requests = [resolved.client.request(list(1)), resolved.client.request(list(2))];
    await settled();
    expect(server.inFlight('u1')).toBe(2);
    for (const request of [...server.waiting]) request.answer();
    await Promise.all(requests);
  });

  test('an address is normalised against the page', () => {
    vi.stubGlobal('location', { href: 'http://127.0.0.1:4000/app/index.html' });
    expect(normalizeServiceUrl('')).toBe('http://127.0.0.1:4000');
    expect(normalizeServiceUrl('/api//')).toBe('http://127.0.0.1:4000/api');
  });
});

describe('writes', () => {
  const write = (path: string, method = 'POST') => ({ method, path, body: {} });

  test.each([
    ['a saved file', write(ApiPaths.contentWrite), 200, true],
    ['a deletion', write(ApiPaths.fsRm, 'DELETE'), 200, true],
    ['a refused write', write(ApiPaths.contentWrite), 403, false],
    ['a write whose response a gateway has replaced', write(ApiPaths.contentWrite), 502, true],
    ['a new session', write(ApiPaths.sessions), 200, false],
    ['a look at a folder', { method: 'GET', path: ApiPaths.fsRm }, 200, false],
  ])('%s', async (_, request, status, refreshes) => {
    const fetch = async () => Response.json({}, { status });
    const { client, queries, scheduler } = scoped({ fetch, userId: 'u1' });
    const keyFor = async (userId: string) =>
      QueryKeys.directory((await resolveRequestScope(client, { userId }, scheduler)).scope, 'halvet://');
    const [own, other] = [await keyFor('u1'), await keyFor('u2')];
    queries.setQueryData(own, []);
    queries.setQueryData(other, []);
    await client.request(request).catch(() => {});
    await settled();
    expect(queries.getQueryState(own)?.isInvalidated).toBe(refreshes);
    expect(queries.getQueryState(other)?.isInvalidated).toBe(false);
  });

  test('a listing on its way is cancelled, because it may be older than the write', async () => {
    const { client, queries, scheduler } = scoped({ fetch: async () => Response.json({}) });
    const { scope } = await resolveRequestScope(client, undefined, scheduler);
    const cancelled = vi.fn();
    const listing = queries.fetchQuery({
      queryKey: QueryKeys.directory(scope, 'halvet://'),
      queryFn: ({ signal }) =>
        new Promise((_, reject) => {
          signal.addEventListener('abort', () => {
            cancelled();
            reject(signal.reason);
          });
        }),
    });
    listing.catch(() => {});
    await client.request(write(ApiPaths.fsMkdir));
    await settled();
    expect(cancelled).toHaveBeenCalledOnce();
  });
});

test('after ended work, listings are read again once, and one that is running finishes first', async () => {
  vi.useFakeTimers();
  const { client, queries, scheduler } = scoped({ fetch: async () => Response.json({}) });
  const { scope } = await resolveRequestScope(client, undefined, scheduler);
  const observe = (uri: string, load: (signal: AbortSignal) => Promise<unknown>) => {
    const queryKey = QueryKeys.directory(scope, uri);
    new QueryObserver(queries, { queryKey, queryFn: ({ signal }) => load(signal) }).subscribe(() => {});
  };
  const finish: (() => void)[] = [];
  const signals: AbortSignal[] = [];
  const loadSlowly = vi.fn((signal: AbortSignal) => {
    signals.push(signal);
    return new Promise((resolve) => finish.push(() => resolve([])));
  });
  const load = vi.fn(async () => []);
  observe('halvet://long', loadSlowly);
  observe('halvet://short', load);
  for (let end = 0; end < 50; end++) await refreshListings(client);
  await vi.advanceTimersByTimeAsync(1000);
  expect([load.mock.calls.length, loadSlowly.mock.calls.length]).toEqual([2, 1]);
  finish[0]!();
  await vi.advanceTimersByTimeAsync(0);
  expect(loadSlowly).toHaveBeenCalledTimes(2);
  expect(signals[0]!.aborted).toBe(false);
  vi.useRealTimers();
});

describe('failures', () => {
  const refusing: FetchFunction = async () => Response.json({}, { status: 500 });
  const request = { method: 'GET', path: '/x' };

  test('a failure is reported once, and still reaches the caller', async () => {
    const report = vi.fn(() => {
      throw new Error('host');
    });
    const client = withFailureReporting(scoped({ fetch: refusing }).client, report);
    const error = await client.request(request).catch((failure) => failure);
    expect(error).toMatchObject({ code: 'HTTP_500' });
    expect(report.mock.calls).toEqual([[{ error, request, signal: undefined }]]);
  });

  test('neither an abort nor a locally handled failure is reported', async () => {
    const report = vi.fn();
    const client = withFailureReporting(scoped({ fetch: refusing }).client, report);
    await client.request({ ...request, options: { signal: AbortSignal.abort() } }).catch(() => {});
    await withLocalFeedback(client)
      .request(request)
      .catch(() => {});
    await withLocalFeedback(client)
      .stream(request)
      .catch(() => {});
    expect(report).not.toHaveBeenCalled();
  });

  test('a stream that breaks while it is read is reported; one that is stopped is not', async () => {
    const broken = new Error('reset');
    const body = () => new ReadableStream({ pull: (controller) => controller.error(broken) });
    const fetch = async () => new Response(body(), { headers: { 'content-type': 'text/event-stream' } });
    const report = vi.fn();
    const client = withFailureReporting(scoped({ fetch }).client, report);
    const read = async (stop: boolean) => {
      const stream = await client.stream(request);
      if (stop) stream.abort();
      for await (const _ of stream);
    };
    await read(true);
    expect(report).not.toHaveBeenCalled();
    await expect(read(false)).rejects.toMatchObject({ cause: broken });
    expect(report).toHaveBeenCalledOnce();
  });

  test('an error is known by its causes, and goes with all its records', () => {
    const store = createFailureStore();
    const changed = vi.fn();
    const error = new Error('refused');
    store.publish({ error, request });
    store.publish({ error, request });
    expect(store.wasReported(new Error('shown', { cause: new Error('step', { cause: error }) }))).toBe(true);
    const loop = new Error('loop');
    loop.cause = loop;
    expect(store.wasReported(loop)).toBe(false);
    expect(createFailureStore(store.reported).wasReported(error)).toBe(true);
    store.subscribe(changed);
    store.dismissError(error);
    store.dismissError(error);
    expect(store.getSnapshot()).toEqual([]);
    expect(changed).toHaveBeenCalledOnce();
  });
});
