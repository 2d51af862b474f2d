import { expect, test } from 'vitest';
import { forEachConcurrently } from './for-each-concurrently';
import { wait } from './wait';

test('a slow item holds up only its own worker, and the limit is kept', async () => {
  const events: string[] = [];
  let finishSlow = () => {};
  const all = forEachConcurrently(['slow', 'b', 'c'], 2, async (item) => {
    events.push(`start ${item}`);
    if (item === 'slow') await new Promise<void>((resolve) => (finishSlow = resolve));
    else await Promise.resolve();
    events.push(`end ${item}`);
  }).then(() => events.push('done'));

  await wait();
  finishSlow();
  await all;
  expect(events).toEqual(['start slow', 'start b', 'end b', 'start c', 'end c', 'end slow', 'done']);
});

test('a failure rejects the whole', async () => {
  await expect(forEachConcurrently([1, 2], 4, () => Promise.reject(new Error('no')))).rejects.toThrow('no');
});
