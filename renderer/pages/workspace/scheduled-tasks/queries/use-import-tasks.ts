import { type UseQueryOptions, type UseQueryResult, useQuery, useQueryClient } from '@tanstack/react-query';
import type { CompileDataSource } from '../model/compile-data-source';
import type { ImportTaskRecord, ImportTaskUpdate } from '../model/import-task-record';
import type { TaskManagementScope } from '../model/task-management-scope';
import { pollInterval } from './poll-interval';
import { TaskManagementQueryKeys } from './query-keys';

export interface ImportTasks {
  query: UseQueryResult<ImportTaskRecord[]>;
  update(change: ImportTaskUpdate): Promise<void>;
}

type ReadOptions = Omit<UseQueryOptions<ImportTaskRecord[]>, 'queryKey' | 'queryFn' | 'enabled'>;

/** Reads the import tasks of a scope and changes their sync settings. */
export function useImportTasks(
  scope: TaskManagementScope,
  dataSource: CompileDataSource,
  enabled: boolean,
  options?: ReadOptions,
): ImportTasks {
  const queries = useQueryClient();
  const queryKey = TaskManagementQueryKeys.imports(scope);
  const query = useQuery({
    queryKey,
    enabled,
    queryFn: ({ signal }) => dataSource.listImports(signal),
    retry: false,
    refetchInterval: ({ state }) => pollInterval(state),
    ...options,
  });

  async function update(change: ImportTaskUpdate) {
    if (!dataSource.updateImport) throw new Error('Updating import tasks is unavailable');
    const refresh = () => void queries.invalidateQueries({ queryKey, exact: true });
    // A change whose response was lost may be stored.
    await dataSource.updateImport(change).catch((error) => {
      refresh();
      throw error;
    });
    const { taskId, isActive, watchInterval } = change;
    queries.setQueryData<ImportTaskRecord[]>(
      queryKey,
      (tasks) =>
        tasks?.map((task) =>
          task.taskId === taskId
            ? {
                ...task,
                isActive: isActive ?? task.isActive,
                watchInterval: watchInterval ?? task.watchInterval,
              }
            : task,
        ),
      // Only one row is new, so keep the time of the last read.
      { updatedAt: query.dataUpdatedAt },
    );
    refresh();
  }

  return { query, update };
}
