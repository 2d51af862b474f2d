import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { type BackgroundTask, isActiveTaskStatus } from './model/background-task';
import { getTaskDetail, listTasks, type TaskListFilters } from './model/task-requests';

const ACTIVE_LIST_MS = 5000;
const IDLE_LIST_MS = 12_000;
const ACTIVE_DETAIL_MS = 3000;

// Nothing outlives its view.
const UNCACHED = { gcTime: 0, retry: false } as const;

const keyOf = (scopeKey: string) => ['background-tasks', scopeKey];

/** Polls the list. `select` gives the tasks on screen, which decide how often. */
export function useTaskList(
  scopeKey: string,
  filters: TaskListFilters,
  select: (tasks: BackgroundTask[]) => BackgroundTask[],
) {
  return useQuery({
    ...UNCACHED,
    queryKey: [...keyOf(scopeKey), 'list', filters],
    queryFn: ({ signal }) => listTasks(filters, signal),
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
  return useQuery({
    ...UNCACHED,
    queryKey: [...keyOf(scopeKey), 'detail', taskId],
    queryFn: ({ signal }) => getTaskDetail(taskId ?? '', signal),
    enabled: taskId !== undefined,
    refetchInterval: ({ state }) => isActiveTaskStatus(state.data?.status) && ACTIVE_DETAIL_MS,
  });
}

/** Returns a function that reloads the list and the open task. */
export function useReloadTasks(scopeKey: string): () => void {
  const queries = useQueryClient();
  return () => void queries.invalidateQueries({ queryKey: keyOf(scopeKey) });
}
