import { hashKey, useQueries, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { compileConfigQueries } from '../configuration/access/compile-config-queries';
import { useCompileConfigApi } from '../configuration/access/use-compile-config-api';
import type { TaskManagementScope } from '../model/task-management-scope';
import { CompileQueryKeys } from '../queries/query-keys';
import { RuntimePoll, type WatchedTask } from './runtime-poll';

/** Polls the server's records of the given tasks until they are finished. Returns one state for each task. */
export function useCompileRuntimeFallback(
  scope: TaskManagementScope,
  tasks: readonly WatchedTask[],
  enabled: boolean,
) {
  const queries = useQueryClient();
  const api = useCompileConfigApi();
  const scopeHash = hashKey(CompileQueryKeys.scope(scope));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the hash stands for the scope's content
  const poll = useMemo(() => new RuntimePoll(queries, scope), [queries, scopeHash]);

  // These observers never fetch: the poll writes their entries.
  const entries = useQueries({
    queries: tasks.map(({ taskId, userId }) => ({
      ...compileConfigQueries(api).task({ ...scope, userId }, taskId),
      enabled: false,
    })),
  });

  const queryKey = CompileQueryKeys.runtimeFallback(scope, tasks);
  const { data: failedReads = [], refetch: pollNow } = useQuery({
    queryKey,
    queryFn: ({ signal }) => poll.run(api, tasks, signal),
    enabled: enabled && tasks.length > 0,
    retry: false,
    refetchOnWindowFocus: 'always',
    refetchInterval: () => poll.nextDelay(tasks),
  });

  // The cache aborts a poll whose key is no longer observed, but not one that is merely disabled.
  const cancelPoll = useEffectEvent(() => queries.cancelQueries({ queryKey, exact: true }));
  useEffect(() => {
    if (!enabled) void cancelPoll();
  }, [enabled]);

  const refetch = () => {
    poll.force();
    return pollNow({ cancelRefetch: false });
  };
  return tasks.map((task, index) => {
    const { data, error } = entries[index]!;
    const failedRead = failedReads.find(
      ({ taskId, userId }) => taskId === task.taskId && userId === task.userId,
    );
    const isError = error !== null || failedRead?.updateCount === poll.updateCountOf(task);
    return { data, error, isError, refetch };
  });
}
