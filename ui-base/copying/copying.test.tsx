/*
 * Tests the two copy hooks on fake timers. The `useCopy` cases take the clipboard away, so they
 * run through the text area fallback with a stubbed copy command. The `useCopyFeedback` cases pass
 * in their own actions and check the status, overlapping copies and a change of source.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useCopy } from './use-copy';
import { COPY_FEEDBACK_DURATION_MS, useCopyFeedback } from './use-copy-feedback';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

const withoutClipboard = (copyCommand: () => boolean) => {
  vi.stubGlobal('navigator', { ...navigator, clipboard: undefined });
  document.execCommand = copyCommand;
};

test('without a clipboard the copy command takes the text, and the focus comes back', async () => {
  const input = document.body.appendChild(document.createElement('input'));
  input.focus();
  // Runs while the text area still has the focus, the only moment at which its value can be
  // checked, line break included.
  const taken = vi.fn(() => (document.activeElement as HTMLTextAreaElement).value === 'a\nb');
  withoutClipboard(taken);
  const { result } = renderHook(() => useCopy());
  expect(await act(() => result.current.copy('a\nb'))).toBe(true);
  expect(taken).toHaveReturnedWith(true);
  expect(document.activeElement).toBe(input);
  expect(document.querySelector('textarea')).toBeNull();
});

test('a refused copy is failed until one succeeds; a second copy holds its full time', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let allowed = false;
  withoutClipboard(() => allowed);
  const { result } = renderHook(() => useCopy());
  const state = () => [result.current.copied, result.current.failed];

  expect(await act(() => result.current.copy('a'))).toBe(false);
  // A failure starts no timer, so even five times the reset delay changes nothing.
  act(() => vi.advanceTimersByTime(5000));
  expect(state()).toEqual([false, true]);

  allowed = true;
  await act(() => result.current.copy('a'));
  act(() => vi.advanceTimersByTime(600));
  await act(() => result.current.copy('a'));
  // The first copy's timer was due 400 ms after the second copy. `copied` can still be true at 999
  // ms only if the second copy cleared that timer.
  act(() => vi.advanceTimersByTime(999));
  expect(state()).toEqual([true, false]);
  act(() => vi.advanceTimersByTime(1));
  expect(state()).toEqual([false, false]);
});

test.each([
  ['a truthy answer', () => 1, 'copied'],
  ['a refusal', () => Promise.resolve(false), 'failed'],
  ['an error', () => Promise.reject(new Error('denied')), 'failed'],
])('%s shows for two seconds', async (_, action, status) => {
  const { result } = renderHook(() => useCopyFeedback('text'));
  await act(() => result.current.copy(action));
  expect(result.current.status).toBe(status);
  act(() => vi.advanceTimersByTime(COPY_FEEDBACK_DURATION_MS));
  expect(result.current.status).toBe('idle');
});

test('a second click while a copy runs does nothing', async () => {
  const { result } = renderHook(() => useCopyFeedback('text'));
  let finish = (_copied: boolean) => {};
  const action = vi.fn(
    () =>
      new Promise<boolean>((resolve) => {
        finish = resolve;
      }),
  );
  // The first call runs the action before it yields, so `finish` is already the promise's resolver
  // below. The second call finds a copy pending and returns.
  const copies = [result.current.copy(action), result.current.copy(action)];
  finish(true);
  await act(() => Promise.all(copies));
  expect(action).toHaveBeenCalledOnce();
});

test('another source is idle at once, and an old outcome never comes back', async () => {
  const { result, rerender } = renderHook(({ source }) => useCopyFeedback(source), {
    initialProps: { source: 'a' },
  });
  // Keeps the `copy` of the first slot, which the change of source closes.
  const first = result.current;
  await act(() => first.copy(() => true));
  rerender({ source: 'b' });
  expect(result.current.status).toBe('idle');
  const late = vi.fn();
  await first.copy(late);
  expect(late).not.toHaveBeenCalled();
  // The memo holds only the latest source, so going back to "a" creates a fresh slot.
  rerender({ source: 'a' });
  expect(result.current.status).toBe('idle');
});
