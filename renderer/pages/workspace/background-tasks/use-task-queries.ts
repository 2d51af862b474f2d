import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { type BackgroundTask, readTask } from '@workspace-ui/server/tasks';
import type { TaskFilters } from './list/task-filter-bar';
import { isActiveTaskStatus } from './model/background-task';
import { listRecentAndActive } from './model/list-recent-and-active';

const ACTIVE_LIST_MS = 5000;
const IDLE_LIST_MS = 12_000;
const ACTIVE_DETAIL_MS = 3000;

// Nothing outlives its view.
const UNCACHED = { gcTime: 0, retry: false } as const;

const keyOf = (scopeKey: string) => ['background-tasks', scopeKey];

const chosen = (filter: string) => (filter === 'all' ? undefined : filter);

/** Polls the list. `select` gives the tasks on screen, which decide how often. */
export function useTaskList(
  scopeKey: string,
  { status, taskType }: TaskFilters,
  select: (tasks: BackgroundTask[]) => BackgroundTask[],
) {
  const client = useClientOrDefault();
  const filters = { status: chosen(status), taskType: chosen(taskType) };
  const queries = useQueryClient();
  const queryKey = [...keyOf(scopeKey), 'list', filters];
  const query = useQuery({
    ...UNCACHED,
    queryKey,
    queryFn: async ({ signal }) => listRecentAndActive(client, filters, { signal }),
    select,
    placeholderData: keepPreviousData,
    refetchInterval: ({ state }) =>
      select(state.data ?? []).some(({ status }) => isActiveTaskStatus(status))
        ? ACTIVE_LIST_MS
        : IDLE_LIST_MS,
  });

  /** Lists the tasks again, in place of a first load that may be waiting for a server that never responds. */
  async function reload() {
    await queries.cancelQueries({ queryKey, exact: true });
    await query.refetch();
  }
  return { query, reload };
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
