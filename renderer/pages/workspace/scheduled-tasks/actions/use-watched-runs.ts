import { useQueryClient } from '@tanstack/react-query';
import type { CompileRunRecord, CompileRuntimeTask } from '@workspace-ui/server/compile-records';
import { useEffect, useState } from 'react';
import { useCompileConfigApi } from '../configuration/access/use-compile-config-api';
import { isActiveCompileRun, isTerminalRunStatus } from '../model/run-status';
import type { TaskManagementScope } from '../model/task-management-scope';
import { invalidateCompileScope } from './invalidate-compile-scope';
import { useCompileRuntimeFallback } from './use-compile-runtime-fallback';

interface WatchedRunsOptions {
  scope: TaskManagementScope;
  /** The user who owns the runs. */
  userId: string;
  runs: readonly CompileRunRecord[];
  /** The run that this view started last. The history may not list it yet. */
  submittedTaskId: string | undefined;
  enabled: boolean;
}

/** Follows a task's active runs, and reloads the scope's compile data when one of them ends. */
export function useWatchedRuns({ scope, userId, runs, submittedTaskId, enabled }: WatchedRunsOptions) {
  const queries = useQueryClient();
  const { canReadRuntime } = useCompileConfigApi();

  const listedStatus = runs.find(({ taskId }) => taskId === submittedTaskId)?.status;
  const unfinishedSubmission = isTerminalRunStatus(listedStatus) ? undefined : submittedTaskId;
  const activeIds = new Set(runs.filter(isActiveCompileRun).map(({ taskId }) => taskId));
  const watchedIds = new Set(unfinishedSubmission ? [...activeIds, unfinishedSubmission] : activeIds);

  const tasks = canReadRuntime ? [...watchedIds].map((taskId) => ({ taskId, userId })) : [];
  const entries = useCompileRuntimeFallback(scope, tasks, enabled);
  const runtimeTasks = new Map<string, CompileRuntimeTask>();
  for (const { data, isError } of entries) {
    if (data && !isError) runtimeTasks.set(data.taskId, data);
  }

  const [seen] = useState(() => ({ active: new Set<string>(), endings: new Set<string>() }));
  useEffect(() => {
    if (!enabled) return;
    for (const taskId of watchedIds) seen.active.add(taskId);
    if (submittedTaskId) seen.active.add(submittedTaskId);
    // Either the history's poll or the runtime's may be the first to see the end.
    for (const { taskId, status } of [...runtimeTasks.values(), ...runs]) {
      const ending = JSON.stringify([taskId, status]);
      if (!seen.active.has(taskId) || !isTerminalRunStatus(status) || seen.endings.has(ending)) continue;
      seen.endings.add(ending);
      invalidateCompileScope(queries, scope);
    }
  });

  // A submitted run without a readable record doesn't count: a server that crashed may have lost it.
  const hasUnfinishedTask = [...runtimeTasks.values()].some(({ status }) => !isTerminalRunStatus(status));
  return { runtimeTasks, hasActiveRun: activeIds.size > 0 || hasUnfinishedTask };
}
