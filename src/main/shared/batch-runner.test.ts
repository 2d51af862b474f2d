import { setTimeout as wait } from 'node:timers/promises';
import type { BatchSnapshot } from '@shared/batch';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type BatchItemOutcome, type BatchWorker, DomainBatchChannel, runBatchJob } from './batch-runner';

const items = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `i${index}`, label: `Item ${index}`, data: index }));
const done: BatchItemOutcome = { status: 'succeeded' };
const job = (count: number, worker: BatchWorker<number>, concurrency = 2) => ({
  domain: 'sessions' as const,
  items: items(count),
  concurrency,
  worker,
});

test('items run in order, never more at a time than allowed, and one failure stays alone', async () => {
  const taken: number[] = [];
  let running = 0;
  let most = 0;
  const last = await runBatchJob(
    job(6, async ({ data }) => {
      taken.push(data);
      most = Math.max(most, ++running);
      await wait(5);
      running--;
      if (data === 2) throw new Error('broken file');
      return data === 3 ? { status: 'skipped', skippedReason: '已沉淀' } : done;
    }),
  );
  expect([taken, most]).toEqual([[0, 1, 2, 3, 4, 5], 2]);
  expect(last).toMatchObject({
    status: 'completed',
    total: 6,
    succeeded: 4,
    skipped: 1,
    failed: 1,
    completed: 6,
  });
  expect(last.items[2]).toMatchObject({ status: 'failed', message: 'broken file' });
});

test.each([
  [0, 4, 1],
  [2, 4, 2],
  [5, -1, 1],
])('%i items with concurrency %i use %i workers', async (count, concurrency, expected) => {
  const snapshots: BatchSnapshot[] = [];
  const last = await runBatchJob({
    ...job(count, async () => done, concurrency),
    onProgress: (s) => snapshots.push(s),
  });
  expect(last).toMatchObject({ status: 'completed', concurrency: expected, total: count });
  expect(snapshots.at(-1)).toBe(last);
  if (count === 0) expect(snapshots).toHaveLength(1);
});

test('a cancelled job keeps what succeeded and gives the rest back as cancelled', async () => {
  const abort = new AbortController();
  const last = await runBatchJob({
    ...job(
      5,
      async ({ data }) => {
        if (data === 1) abort.abort();
        return data === 1 ? { status: 'failed', message: 'cut off' } : done;
      },
      1,
    ),
    signal: abort.signal,
  });
  expect(last.status).toBe('cancelled');
  expect(last.items.map((item) => item.status)).toEqual(['succeeded', ...Array(4).fill('cancelled')]);
  expect(last.items[1]?.message).toBe('已取消');
});

test('progress comes at most once an interval, and the final state at once', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const times: number[] = [];
  const work = () => new Promise<BatchItemOutcome>((resolve) => setTimeout(resolve, 5, done));
  const running = runBatchJob({
    ...job(38, work, 1),
    throttleMs: 50,
    onProgress: () => times.push(Date.now()),
  });
  const started = Date.now();
  await vi.runAllTimersAsync();
  await running;
  expect(times.map((time) => time - started)).toEqual([0, 50, 100, 150, 190]);
});

test('a new job replaces the running one, and a late listener gets the last state', async () => {
  const channel = new DomainBatchChannel('skills');
  const first = channel.run({ items: items(3), concurrency: 1, worker: () => wait(20, done) });
  const second = channel.run({ items: items(1), concurrency: 1, worker: async () => done });
  expect((await second).status).toBe('completed');
  expect(await first).toMatchObject({ status: 'cancelled', succeeded: 1, cancelled: 2 });
  expect([channel.isRunning(), channel.cancel()]).toEqual([false, { ok: false }]);

  const seen: BatchSnapshot[] = [];
  channel.subscribe((snapshot) => seen.push(snapshot))();
  expect(seen).toEqual([channel.getSnapshot()]);
});
