/*
 * Drives a `Pager` by hand with a location at offset 0, which always counts as near the start, so
 * only the pager's own conditions decide whether `onLoad` runs. `setUp` makes its first `update`
 * before `engage`, which is why the tests need a further one to start a load. Waiting for
 * `setImmediate` lets that load finish between steps.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { ScrollLocation } from '../scroll-types';
import type { PaginationEdge } from './chat-message-list-props';
import { Pager } from './pager';

const atTop = (owner: 'none' | 'user') =>
  ({ scrollOffset: 0, distanceFromEnd: 900, activity: { owner, direction: null } }) as ScrollLocation;

function setUp(load: PaginationEdge['onLoad']) {
  const [onLoad, onError] = [vi.fn(load), vi.fn()];
  const pager = new Pager(() => atTop('none'));
  const update = (keys: number[], active = true) =>
    pager.update({ listKey: 'a', keys, active, pagination: { before: { hasMore: true, onLoad }, onError } });
  update([5, 6]);
  return { pager, update, onLoad, onError };
}

test('a page is asked for once the list has opened, and once for each first item', async () => {
  const { pager, update, onLoad } = setUp(() => {});
  expect(onLoad).not.toHaveBeenCalled();
  pager.engage();
  // Appending 7 leaves 5 as the first item and loads nothing; prepending 3 makes a new boundary.
  for (const keys of [
    [5, 6],
    [5, 6, 7],
    [3, 4, 5, 6, 7],
  ]) {
    update(keys);
    await setImmediate();
  }
  expect(onLoad.mock.calls.map(([{ boundaryKey }]) => boundaryKey)).toEqual([5, 3]);
});

test('a failed page is reported, and tried again only when the reader moves', async () => {
  const { pager, update, onLoad, onError } = setUp(() => Promise.reject('down'));
  pager.engage();
  update([5, 6]);
  await setImmediate();
  // No user input has come since the failure, so this update must not retry.
  update([5, 6]);
  expect(onError.mock.calls).toEqual([['down', { direction: 'before', listKey: 'a', boundaryKey: 5 }]]);
  expect(onLoad).toHaveBeenCalledOnce();
  pager.onLocation(atTop('user'));
  expect(onLoad).toHaveBeenCalledTimes(2);
});

test('hiding the list aborts its load without an error', async () => {
  // Rejects on abort, which sends the pager into its error path with the signal already aborted.
  const { pager, update, onLoad, onError } = setUp(
    ({ signal }) => new Promise((_, reject) => signal.addEventListener('abort', reject)),
  );
  pager.engage();
  update([5, 6]);
  update([5, 6], false);
  await setImmediate();
  expect(onLoad.mock.lastCall?.[0].signal.aborted).toBe(true);
  expect(onError).not.toHaveBeenCalled();
});
