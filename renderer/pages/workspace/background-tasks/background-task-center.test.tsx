import { NoticesProvider } from '@renderer/components/actions/notices';
import { DISCONNECTED_SNAPSHOT } from '@renderer/platform/ipc/defaults';
import { act, fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BackgroundTaskCenter } from './background-task-center';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

/** Shows a list with one task, whose fields the test may change. */
async function showCenter(task: { status: string; error?: string }) {
  const { fetch, requests } = scriptedClient(({ path }) => {
    if (task.status === 'refused') return refusal(503, 'DOWN');
    const record = { task_id: 't1', ...task };
    return path === '/tasks' ? [record] : record;
  });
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
  await pass(10);
  return requests;
}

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

test('a list that could not be updated says so until it is current again', async () => {
  const task = { status: 'pending' };
  await showCenter(task);
  task.status = 'refused';
  await pass(5000);
  screen.getByText('DOWN');
  expect(document.querySelector('tr[data-row-key=t1]')).not.toBeNull();
  task.status = 'completed';
  fireEvent.click(screen.getByText('Refresh'));
  await pass(10);
  expect(screen.queryByText('DOWN')).toBeNull();
});
