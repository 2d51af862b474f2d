import { NoticesProvider } from '@renderer/components/actions/notices';
import { DISCONNECTED_SNAPSHOT } from '@renderer/platform/ipc/defaults';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BackgroundTaskCenter } from './background-task-center';
import { getTaskDetail, listTasks } from './model/task-requests';

vi.mock('./model/task-requests');

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.resetAllMocks();
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

async function showCenter(status: string) {
  vi.mocked(listTasks).mockResolvedValue([{ task_id: 't1', status }]);
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NoticesProvider>
        <BackgroundTaskCenter
          snapshot={DISCONNECTED_SNAPSHOT}
          language="en-US"
          onOpenResource={() => {}}
          onClose={() => {}}
        />
      </NoticesProvider>
    </QueryClientProvider>,
  );
  await pass(10);
}

test('the list reloads every 5 seconds while a task is active, and every 12 once it has ended', async () => {
  await showCenter('running');
  vi.mocked(listTasks).mockResolvedValue([{ task_id: 't1', status: 'completed' }]);
  const loads = [];
  for (const ms of [4900, 200, 11_800, 200]) {
    await pass(ms);
    loads.push(vi.mocked(listTasks).mock.calls.length);
  }
  expect(loads).toEqual([1, 2, 2, 3]);
});

test('the drawer shows its task until it has closed', async () => {
  vi.mocked(getTaskDetail).mockResolvedValue({ task_id: 't1', status: 'failed', error: 'Disk full' });
  await showCenter('failed');
  fireEvent.click(screen.getByText('Details'));
  await pass(1000);
  fireEvent.click(screen.getByText('Close'));
  expect(screen.queryByText('Disk full')).not.toBeNull();
});
