import { NoticesProvider } from '@renderer/components/actions/notices';
import { DISCONNECTED_SNAPSHOT } from '@renderer/platform/ipc/defaults';
import { act, fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BackgroundTaskCenter } from './background-task-center';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

function renderCenter(fetch: ReturnType<typeof scriptedClient>['fetch']) {
  renderInProvider(
    <NoticesProvider>
      <BackgroundTaskCenter
        snapshot={DISCONNECTED_SNAPSHOT}
        language="en-US"
        onOpenResource={() => {}}
        onClose={() => {}}
      />
    </NoticesProvider>,
    { fetch },
  );
  return pass(10);
}

/** Shows a list with one task, whose fields the test may change. */
async function showCenter(task: { status: string; error?: string }) {
  const { fetch, requests } = scriptedClient(({ path }) => {
    const record = { task_id: 't1', ...task };
    return path === '/tasks' ? [record] : record;
  });
  await renderCenter(fetch);
  return requests;
}

test('a task that waits behind more than the server lists is counted', async () => {
  const newest = Array.from({ length: 200 }, (_, index) => ({ task_id: `t${index}`, status: 'completed' }));
  const { fetch } = scriptedClient(({ query: { status } }) =>
    status ? [{ task_id: 'old', status: 'pending' }] : newest,
  );
  await renderCenter(fetch);
  screen.getByText('1 active');
  expect(screen.queryByText('Queue is idle')).toBeNull();
});

test('the list reloads every 5 seconds while a task is active, and every 12 once it has ended', async () => {
  const task = { status: 'running' };
  const requests = await showCenter(task);
  task.status = 'completed';
  const loads = [];
  for (const ms of [4900, 200, 11_800, 200]) {
    await pass(ms);
    loads.push(requests.length);
  }
  expect(loads).toEqual([1, 2, 2, 3]);
});

test('the drawer shows its task until it has closed', async () => {
  await showCenter({ status: 'failed', error: 'Disk full' });
  fireEvent.click(screen.getByText('Details'));
  await pass(1000);
  fireEvent.click(screen.getByText('Close'));
  expect(screen.queryByText('Disk full')).not.toBeNull();
});
