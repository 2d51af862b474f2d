/*
 * Mounts the tracking hook in a real provider tree and checks who sees a task and when it goes. A
 * fake `fetch` or an abort signal stands in for the outside world, and `Listener` records what a
 * second component of the same console sees.
 */
import { act, cleanup, renderHook } from '@testing-library/react';
import type { FetchFunction } from '@workspace-ui/client/kx-client';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { ConsoleProvider } from './console-context';
import { useTaskTracking } from './use-task-tracking';

afterEach(cleanup);

/**
 * Takes the task id from the last path segment and reports the task as completed on the first
 * poll.
 */
const answering: FetchFunction = async (url) =>
  Response.json({ result: { task_id: url.split('/').at(-1), status: 'completed' } });

test('what one component tracks, every component of the console sees, until it leaves', async () => {
  const fetch = vi.fn(answering);
  const { result, rerender } = renderHook(
    ({ scopeKey }) => useTaskTracking({ scopeKey, origin: 'command' }),
    {
      initialProps: { scopeKey: 'a' },
      // `Listener` sits beside the hook under one `ConsoleProvider`, so both use the same tracker.
      wrapper: ({ children }: { children: ReactNode }) => (
        <QuorindaleProvider fetch={fetch}>
          <ConsoleProvider>
            {children}
            <Listener />
          </ConsoleProvider>
        </QuorindaleProvider>
      ),
    },
  );
  act(() => void result.current.track({ id: 't1' }));
  await vi.waitFor(() => expect(seen.current).toMatchObject([{ id: 't1', status: 'completed' }]));
  expect(seen.current[0]?.origins).toEqual(['command']);
  expect(fetch.mock.calls[0]?.[0]).toBe('/api/v1/tasks/t1');
  // A new scope key gives a new source. Releasing the old one, whose only holder was this hook,
  // removes its tasks.
  rerender({ scopeKey: 'b' });
  expect(seen.current).toEqual([]);
});

const seen: { current: ReturnType<typeof useTaskTracking>['tasks'] } = { current: [] };

function Listener() {
  seen.current = useTaskTracking().tasks;
  return null;
}

test('after its signal has aborted, a component tracks nothing more', () => {
  const leaving = new AbortController();
  const { result } = renderHook(() => useTaskTracking({ requestOptions: { signal: leaving.signal } }));
  act(() => void result.current.track({ id: 't1' }));
  expect(result.current.tasks).toHaveLength(1);
  act(() => leaving.abort());
  // The caller still gets a key, but nothing is added.
  expect(result.current.track({ id: 't2' })).toMatch(/:t2$/);
  expect(result.current.tasks).toEqual([]);
});
