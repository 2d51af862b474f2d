import type { QueryClient } from '@tanstack/react-query';
import type { CompileRuntimeTask } from '@workspace-ui/server/compile-records';
import { isTerminalRunStatus } from '../model/run-status';
import type { TaskManagementScope } from '../model/task-management-scope';
import { CompileQueryKeys } from './query-keys';

/** Caches a task unless the cached one is finished or newer, and returns the one that stays. */
export function writeRuntimeTask(
  queries: QueryClient,
  scope: TaskManagementScope,
  task: CompileRuntimeTask,
  requestedAt = Date.now(),
): CompileRuntimeTask {
  const queryKey = CompileQueryKeys.task(scope, task.taskId);
  const cached = queries.getQueryState<CompileRuntimeTask>(queryKey);
  if (cached?.data) {
    const isOutdated = !isTerminalRunStatus(task.status) && cached.dataUpdatedAt > requestedAt;
    if (isOutdated || isTerminalRunStatus(cached.data.status)) return cached.data;
  }
  queries.setQueryData(queryKey, task, { updatedAt: requestedAt });
  return task;
}

/** Merges a refetch into the cache so that a finished task never becomes unfinished again. */
export const preferFinishedTask = (
  cached: CompileRuntimeTask | undefined,
  task: CompileRuntimeTask,
): CompileRuntimeTask => (cached && isTerminalRunStatus(cached.status) ? cached : task);
