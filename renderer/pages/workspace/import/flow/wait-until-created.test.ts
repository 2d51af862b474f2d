import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CompileRequestError } from '../../server-requests/compile-request-error';
import { proxyGetResult } from '../../server-requests/proxy-requests';
import { waitUntilCreated } from './wait-until-created';

vi.mock('../../server-requests/proxy-requests', () => ({ proxyGetResult: vi.fn() }));
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const refusal = (status: number) => Promise.reject(new CompileRequestError('refused', { status }));

test.each<[string, (query: number, leave: () => void) => Promise<unknown>, boolean, number]>([
  ['appears late', async (query) => (query < 3 ? refusal(404) : {}), true, 3],
  ['never appears', () => refusal(404), false, 20],
  ['cannot be asked for', () => refusal(500), true, 1],
  ['appears after the user has gone elsewhere', async (_, leave) => leave(), false, 1],
])('a resource that %s', async (_, respond, isOpened, queryCount) => {
  const place = new AbortController();
  let queries = 0;
  vi.mocked(proxyGetResult).mockImplementation(() => respond(++queries, () => place.abort()));
  const waiting = waitUntilCreated('halvet://resources/a', place.signal);
  await vi.runAllTimersAsync();
  expect([await waiting, queries]).toEqual([isOpened, queryCount]);
});
