import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { forOneList, watchLateAnswers } from './list-patience';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const after = <T>(ms: number, value: T) => new Promise<T>((done) => setTimeout(done, ms, value));

test('the questions of one list share its patience, and those that end late are news together', async () => {
  const watcher = vi.fn();
  const close = watchLateAnswers(watcher);
  const waitFor = forOneList();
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
