import { afterEach, expect, test, vi } from 'vitest';
import { SystemStatusController } from './system-status.controller';
import { SystemStatusService } from './system-status.service';

const RANGE = 'refreshIntervalMs must be an integer between 500 and 10000';
const controller = new SystemStatusController(new SystemStatusService());
const sinkTo = (next: (frame: unknown) => void) => ({ next, error: () => {}, complete: () => {} });

afterEach(() => {
  vi.useRealTimers();
});

test.each([500, 10_000])('a watcher hears at once, then every %i ms until it leaves', (refreshIntervalMs) => {
  vi.useFakeTimers();
  const next = vi.fn();
  const stop = controller.watch({ refreshIntervalMs }, sinkTo(next));
  expect(next).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ mainProcessId: process.pid }));
  vi.advanceTimersByTime(refreshIntervalMs * 2);
  stop();
  vi.advanceTimersByTime(refreshIntervalMs * 2);
  expect(next).toHaveBeenCalledTimes(3);
});

test.each<[unknown, string]>([
  [undefined, 'refreshIntervalMs is required'],
  [{}, 'refreshIntervalMs is required'],
  [{ refreshIntervalMs: 499 }, RANGE],
  [{ refreshIntervalMs: 10_001 }, RANGE],
  [{ refreshIntervalMs: 1000.5 }, RANGE],
  [{ refreshIntervalMs: '1000' }, RANGE],
])('%j starts nothing', (input, message) => {
  expect(() =>
    controller.watch(
      input,
      sinkTo(() => expect.unreachable()),
    ),
  ).toThrow(expect.objectContaining({ code: 'INVALID_ARGUMENT', message }));
});
