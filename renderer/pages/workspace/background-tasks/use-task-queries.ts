import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { type BackgroundTask, listTasks, readTask } from '@workspace-ui/server/tasks';
import type { TaskFilters } from './list/task-filter-bar';
import { isActiveTaskStatus } from './model/background-task';
import { newestFirst } from './model/task-list';

const ACTIVE_LIST_MS = 5000;
const IDLE_LIST_MS = 12_000;
const ACTIVE_DETAIL_MS = 3000;

// Nothing outlives its view.
const UNCACHED = { gcTime: 0, retry: false } as const;

const keyOf = (scopeKey: string) => ['background-tasks', scopeKey];

/** The most that the server lists. */
const LIST_LIMIT = 200;

const ACTIVE_STATUSES = ['pending', 'running', 'cancelling'];

const chosen = (filter: string) => (filter === 'all' ? undefined : filter);

/** Polls the list. `select` gives the tasks on screen, which decide how often. */
export function useTaskList(
  scopeKey: string,
  { status, taskType }: TaskFilters,
  select: (tasks: BackgroundTask[]) => BackgroundTask[],
) {
  const client = useClientOrDefault();
  const filters = { limit: LIST_LIMIT, status: chosen(status), taskType: chosen(taskType) };
  return useQuery({
    ...UNCACHED,
    queryKey: [...keyOf(scopeKey), 'list', filters],
    queryFn: async ({ signal }) => {
      const newest = await listTasks(client, filters, { signal });
      if (filters.status || newest.length < LIST_LIMIT) return newestFirst(newest);
      // An older task may still be waiting behind the newest ones.
      const active = await Promise.all(
        ACTIVE_STATUSES.map((active) => listTasks(client, { ...filters, status: active }, { signal })),
      );
      const known = new Map([...newest, ...active.flat()].map((task) => [task.task_id ?? task, task]));
      return newestFirst([...known.values()]);
    },
    select,
    placeholderData: keepPreviousData,
    refetchInterval: ({ state }) =>
      select(state.data ?? []).some(({ status }) => isActiveTaskStatus(status))
        ? ACTIVE_LIST_MS
        : IDLE_LIST_MS,
  });
}

/** Loads one task with its events, and polls it while it is active. */
export function useTaskDetail(scopeKey: string, taskId: string | undefined) {
  const client = useClientOrDefault();
  return useQuery({
    ...UNCACHED,
    queryKey: [...keyOf(scopeKey), 'detail', taskId],
    queryFn: ({ signal }) => readTask(client, taskId ?? '', { withEvents: true }, { signal }),
    enabled: taskId !== undefined,
    refetchInterval: ({ state }) => isActiveTaskStatus(state.data?.status) && ACTIVE_DETAIL_MS,
  });
}

/** Returns a function that reloads the list and the open task. */
export function useReloadTasks(scopeKey: string): () => void {
  const queries = useQueryClient();
  return () => void queries.invalidateQueries({ queryKey: keyOf(scopeKey) });
}
