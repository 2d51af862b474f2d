import { useQuery } from '@tanstack/react-query';
import { useCompilationSource } from '../frame/compilation-source-context';
import type { TaskManagementScope } from '../model/task-management-scope';
import { CONFLICT_COUNT_FRESH_MS, CompileQueryKeys } from '../queries/query-keys';

export interface ListedConflicts {
  toUri: string;
  conflictFileCount?: number;
}

/** Counts the conflicts under a target. The list's count stands in until the answer arrives, but not after a failure. */
export function useConflictCount(
  scope: TaskManagementScope,
  toUri: string,
  listed: ListedConflicts | undefined,
): number | undefined {
  const { countConflicts } = useCompilationSource().source;
  const { data, isError } = useQuery({
    queryKey: CompileQueryKeys.targetConflicts(scope, toUri),
    queryFn: ({ signal }) => countConflicts!(toUri, signal),
    enabled: Boolean(toUri && countConflicts),
    staleTime: CONFLICT_COUNT_FRESH_MS,
    retry: false,
    refetchOnWindowFocus: false,
  });
  if (isError) return undefined;
  return data ?? (listed?.toUri === toUri ? listed.conflictFileCount : undefined);
}
