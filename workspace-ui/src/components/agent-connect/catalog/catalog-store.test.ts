/*
 * Runs the catalog store against a stubbed `fetch` that gives one prepared answer per request. The
 * tests follow the state that views would see through sharing, failure, reopening and a refresh of
 * stale content.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { guideAddresses } from '../guides/guide-addresses';
import { catalogDocument, PRODUCT } from '../testing/guide-fixtures';
import { AGENT_CONNECT_CATALOG_TTL_MS, AgentConnectCatalogStore } from './catalog-store';

/**
 * Cut to a single custom item, which is how `shown` tells a published catalog from the built-in
 * one.
 */
const published = () => Response.json({ ...catalogDocument(), custom: catalogDocument().custom.slice(0, 1) });
const offline = () => Promise.reject(new TypeError('Failed to fetch'));
const broken = () => new Response('', { status: 500 });

function storeWith(...answers: (() => Response | Promise<Response>)[]) {
  const fetch = vi.fn(async () => answers.shift()!());
  vi.stubGlobal('fetch', fetch);
  // Built directly instead of through `agentConnectCatalogStore`, so no state passes from one test
  // to the next.
  const store = new AgentConnectCatalogStore('en', guideAddresses(PRODUCT));
  const shown = () => {
    const state = store.getSnapshot();
    if (state.status !== 'ready') return state.status;
    return state.catalog.custom.length === 1 ? 'published' : 'built-in';
  };
  return { store, fetch, shown, subscribe: () => store.subscribe(() => {}) };
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// Only a missing response leads to the built-in catalog. A site that answers with an error or
// unusable content ends in `failed`.
test.each([
  ['a catalog', published, 'published'],
  ['nothing', offline, 'built-in'],
  ['an error status', broken, 'failed'],
  ['a page of HTML', () => new Response('<html>'), 'failed'],
  ['null', () => Response.json(null), 'failed'],
])('two views share one request that the site answers with %s', async (_, answer, expected) => {
  const { fetch, shown, subscribe } = storeWith(answer);
  subscribe();
  subscribe();
  await expect.poll(shown).toBe(expected);
  expect(fetch).toHaveBeenCalledExactlyOnceWith(
    'https://docs.test/agents/en/agent-connect.v1.json',
    expect.objectContaining({ credentials: 'omit', redirect: 'error' }),
  );
});

test('after a failure, only a view that opens alone loads again', async () => {
  const { shown, subscribe } = storeWith(broken, published);
  const closeFirst = subscribe();
  await expect.poll(shown).toBe('failed');
  // Opens and closes a second view while the first is still there, which must not start a request.
  subscribe()();
  expect(shown()).toBe('failed');
  closeFirst();
  subscribe();
  await expect.poll(shown).toBe('published');
});

test.each([
  ['an error status', broken],
  ['no response', offline],
])('a stale catalog stays on screen when its refresh gets %s', async (_, failure) => {
  // Only the `performance` clock is faked, because polling needs real timers.
  vi.useFakeTimers({ toFake: ['performance'] });
  const { store, fetch, shown, subscribe } = storeWith(published, failure, published);
  subscribe();
  await expect.poll(shown).toBe('published');
  subscribe();
  expect(fetch).toHaveBeenCalledTimes(1);

  // Freshness ends exactly at the limit, so advancing by the whole period is enough to make the
  // catalog stale.
  vi.advanceTimersByTime(AGENT_CONNECT_CATALOG_TTL_MS);
  const seen: string[] = [];
  // This subscription itself starts the second request, the one that fails.
  store.subscribe(() => seen.push(shown()));
  // The next refresh can start only once the failed one has ended.
  await vi.waitFor(() => {
    // Subscribing does nothing while a load is running, so it is repeated until the third request
    // goes out.
    subscribe();
    expect(fetch).toHaveBeenCalledTimes(3);
  });
  // A single entry proves that the failed refresh announced no change and that `loading` never
  // replaced the catalog.
  await expect.poll(() => seen).toEqual(['published']);
});
