import { expect, test } from 'vitest';
import { retryIpc } from './retry';

const failing = (times: number, message: string) => {
  const waits: number[] = [];
  let calls = 0;
  const run = retryIpc(
    async () => {
      if (calls++ < times) throw new Error(message);
      return 'there';
    },
    { sleep: async (ms) => void waits.push(ms) },
  );
  return { run, waits };
};

test('a main process that is still starting is asked again', async () => {
  const { run, waits } = failing(3, 'No Handler Registered for "preferences.get"');
  expect(await run).toBe('there');
  expect(waits).toEqual([60, 120, 240]);
});

test.each([
  ['not ready', 7],
  ['disk full', 0],
])('"%s" is given up after %i waits', async (message, count) => {
  const { run, waits } = failing(99, message);
  await expect(run).rejects.toThrow(message);
  expect(waits).toHaveLength(count);
});
