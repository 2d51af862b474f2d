import { useQuery } from '@tanstack/react-query';
import { useCompilationSource } from '../frame/compilation-source-context';
import type { TaskManagementScope } from '../model/task-management-scope';
import { pollInterval } from '../queries/poll-interval';
import { COMPILE_REFRESH_MS, CompileQueryKeys } from '../queries/query-keys';
import { isTargetRunning } from './is-target-running';

/** Finds out whether a run is writing to the directory, and polls until none is. An empty URI asks nothing. */
export function useCompileTargetRunning(scope: TaskManagementScope, toUri: string, owner?: string) {
  const { source } = useCompilationSource();
  const { data, isError, refetch } = useQuery({
    queryKey: CompileQueryKeys.targetRunning(scope, toUri, owner),
    queryFn: ({ signal }) => isTargetRunning(source, toUri, signal, owner),
    enabled: Boolean(toUri && source.listConfigs),
    staleTime: COMPILE_REFRESH_MS,
    retry: false,
    refetchOnWindowFocus: false,
    refetchInterval: ({ state }) =>
      state.data === false && state.status !== 'error' ? false : pollInterval(state),
  });
  return {
    /** Undefined until there is an answer, and after a failed read: an earlier "no" proves nothing then. */
    data: isError ? undefined : data,
    refetch,
  };
}
