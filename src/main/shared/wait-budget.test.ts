import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createWaitBudget, watchLateAnswers } from './wait-budget';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const after = <T>(ms: number, value: T) => new Promise<T>((done) => setTimeout(done, ms, value));

test('the requests of one list share its budget, and late ones cause one notification', async () => {
  const watcher = vi.fn();
  const close = watchLateAnswers(watcher);
  const waitFor = createWaitBudget();
  const list = (async () => [
    await waitFor(after(1500, 'known'), 'unknown'),
    await waitFor(after(1500, 'known'), 'unknown'),
    await waitFor(Promise.resolve('remembered'), 'unknown'),
    await waitFor(Promise.reject(new Error('refused')), 'unknown').catch(({ message }) => message),
    await waitFor(after(1000, 'known'), 'unknown'),
  ])();
  await vi.advanceTimersByTimeAsync(2001);
  expect(await Promise.race([list, 'still waiting'])).toEqual([
    'known',
    'unknown',
    'remembered',
    'refused',
    'unknown',
  ]);
  expect(watcher).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(watcher).toHaveBeenCalledTimes(1);
  close();
});
