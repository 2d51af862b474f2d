import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useCompilationSource } from '../frame/compilation-source-context';
import { errorMessageOf } from '../model/compile-errors';
import type { TaskManagementScope } from '../model/task-management-scope';
import { pollInterval } from '../queries/poll-interval';
import { COMPILE_REFRESH_MS, CompileQueryKeys } from '../queries/query-keys';
import { isTargetRunning } from './is-target-running';

/** Ends a check whose response breaks off in the middle. Until then, no other action can start. */
const RECHECK_LIMIT_MS = 120_000;

/** Finds out whether a run is writing to the directory, and polls until none is. An empty URI asks nothing. */
export function useCompileTargetRunning(scope: TaskManagementScope, toUri: string, owner?: string) {
  const { source } = useCompilationSource();
  const queries = useQueryClient();
  const queryKey = CompileQueryKeys.targetRunning(scope, toUri, owner);
  const { data, isError } = useQuery({
    queryKey,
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
    /**
     * Asks the server again, and rejects if there is no answer. Refetching the query instead could return an earlier
     * answer: from a read already under way, or from the cache if the view unmounts meanwhile.
     */
    async recheck(): Promise<boolean> {
      const signal = AbortSignal.timeout(RECHECK_LIMIT_MS);
      const isRunning = await isTargetRunning(source, toUri, signal, owner).catch((error) => {
        // Without its cause, which could read as a lost response of the write that was to follow.
        throw new Error(signal.aborted ? undefined : errorMessageOf(error));
      });
      queries.setQueryData(queryKey, isRunning);
      return isRunning;
    },
  };
}
