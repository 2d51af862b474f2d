import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ExpiringCache, type ExpiringValue } from './expiring-cache';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const LIFETIME_MS = 1000;

function question() {
  let response!: (value: string) => void;
  const ask = vi.fn(
    () =>
      new Promise<ExpiringValue<string>>((done) => {
        response = (value) => done({ value, lifetimeMs: LIFETIME_MS });
      }),
  );
  return { ask, response: (value: string) => response(value) };
}

test('one question at a time, and none while its response holds', async () => {
  const cache = new ExpiringCache<string>();
  const { ask, response } = question();
  const both = Promise.all([cache.find('a', ask), cache.find('a', ask)]);
  response('first');
  expect(await both).toEqual(['first', 'first']);
  expect(await cache.find('a', ask)).toBe('first');
  expect(ask).toHaveBeenCalledTimes(1);

  vi.advanceTimersByTime(LIFETIME_MS);
  const again = cache.find('a', ask);
  response('second');
  expect(await again).toBe('second');
});

test('a system clock that is set back keeps no response alive', async () => {
  const cache = new ExpiringCache<string>();
  cache.set('a', { value: 'old', lifetimeMs: LIFETIME_MS });
  vi.setSystemTime(Date.now() - 2 * 3600_000);
  vi.advanceTimersByTime(LIFETIME_MS);
  expect(cache.get('a')).toBeUndefined();
});

test.each<[string, (cache: ExpiringCache<string>) => void, string[]]>([
  ['was told to forget everything', (cache) => cache.clear(), []],
  ['was told to ask again', (cache) => cache.expire(), []],
  ['was told to forget this', (cache) => cache.delete('a'), []],
  ['knows better by now', (cache) => cache.set('a', { value: 'new', lifetimeMs: LIFETIME_MS }), ['new']],
])('a response that comes late is not kept by a cache that %s', async (_, happens, kept) => {
  const cache = new ExpiringCache<string>();
  const { ask, response } = question();
  const asked = cache.find('a', ask);
  happens(cache);
  response('old');
  expect(await asked).toBe('old');
  expect([...cache.allOf('').values()]).toEqual(kept);
});

test('the last value stays known until it is forgotten', () => {
  const cache = new ExpiringCache<string>();
  cache.set('a', { value: 'old', lifetimeMs: LIFETIME_MS });
  cache.expire();
  expect([cache.get('a'), cache.latest('a')]).toEqual([undefined, 'old']);
  cache.delete('a');
  expect(cache.latest('a')).toBeUndefined();
});

test('a question that fails is asked again', async () => {
  const cache = new ExpiringCache<string>();
  await expect(cache.find('a', () => Promise.reject(new Error('no')))).rejects.toThrow('no');
  expect(await cache.find('a', async () => ({ value: 'yes', lifetimeMs: 0 }))).toBe('yes');
});
