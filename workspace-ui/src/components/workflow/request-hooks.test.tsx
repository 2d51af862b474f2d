/*
 * Checks how two hooks treat results that arrive late, repeatedly or for a target that is gone.
 * Each test passes the hook an operation whose promises it settles itself, which fixes the order
 * of events without timers. The provider wrapper matters: without a client, neither hook would
 * call the operation.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { useWorkflowAction } from './use-workflow-action';

/** An operation whose calls the test settles by hand. */
function pendingCalls() {
  const calls: { resolve(value: string): void; reject(error: unknown): void }[] = [];
  return {
    calls,
    // The promise executor runs synchronously, so a call is recorded as soon as it is made. The
    // function keeps its identity across renders; a new one each time would count as a new
    // request.
    operation: () => new Promise<string>((resolve, reject) => calls.push({ resolve, reject })),
  };
}

test('a request state never shows the result of earlier inputs, and reloads only when a value changes', async () => {
  const { calls, operation } = pendingCalls();
  const { result, rerender } = renderHook(
    (generation: number) => useRequestState(operation, { generation, requestOptions: { userId: 'u1' } }),
    { wrapper: providerWrapper(), initialProps: 0 },
  );
  // Renders with a new `requestOptions` object of equal values, which must not load again. Only
  // the next line, with generation 1, adds the second call.
  rerender(0);
  rerender(1);
  expect(calls).toHaveLength(2);
  await act(async () => calls[0]?.resolve('late'));
  expect(result.current).toMatchObject({ data: undefined, loading: true });
  await act(async () => calls[1]?.reject('broken'));
  expect(result.current.error?.message).toBe('broken');
  act(() => result.current.retry());
  calls[2]?.resolve('fresh');
  await waitFor(() =>
    expect(result.current).toMatchObject({ data: 'fresh', error: undefined, loading: false }),
  );
});

test('an action runs once at a time, and its outcome is dropped when the target has changed', async () => {
  const { calls, operation } = pendingCalls();
  const onSuccess = vi.fn();
  const { result, rerender } = renderHook((key: string) => useWorkflowAction(key), {
    wrapper: providerWrapper(),
    initialProps: 'a',
  });
  // `void` keeps the promise from `act`, which would otherwise wait for an operation that the test
  // settles only later.
  const run = () => act(() => void result.current.run(operation, { onSuccess }));
  run();
  run();
  expect([calls.length, result.current.pending]).toEqual([1, true]);
  await act(async () => calls[0]?.reject(new Error('refused')));
  expect(result.current).toMatchObject({ pending: false, succeeded: false, error: { message: 'refused' } });

  // The failure has freed the slot, so this becomes the second call. Changing the key while it
  // runs makes its result belong to `a`, not to the `b` now shown.
  run();
  rerender('b');
  await act(async () => calls[1]?.resolve('done'));
  expect(result.current).toMatchObject({ pending: false, succeeded: false, error: undefined });
  expect(onSuccess).not.toHaveBeenCalled();
});
