/*
 * Checks how `waitUntilCreated` ends and how many requests it makes, with fake timers in place of
 * the pauses between queries.
 */
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { waitUntilCreated } from './wait-until-created';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const missing = () => refusal(404, 'NOT_FOUND');

// Each row holds the reply, the expected result and the request count. Status 500 gives true after
// one request, since only a missing resource keeps the wait going.
test.each<[string, (query: number, leave: () => void) => unknown, boolean, number]>([
  ['appears late', (query) => (query < 3 ? missing() : {}), true, 3],
  ['never appears', missing, false, 20],
  ['cannot be asked for', () => refusal(500, 'BUSY'), true, 1],
  ['appears after the user has gone elsewhere', (_, leave) => leave(), false, 1],
])('a resource that %s', async (_, respond, isOpened, queryCount) => {
  const place = new AbortController();
  const { client, requests } = scriptedClient(() => respond(requests.length, () => place.abort()));
  const waiting = waitUntilCreated(client, 'halvet://resources/a', place.signal);
  await vi.runAllTimersAsync();
  expect([await waiting, requests.length]).toEqual([isOpened, queryCount]);
});
