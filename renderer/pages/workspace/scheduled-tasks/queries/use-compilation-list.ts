/*
 * Combines the paged list of compile tasks, the root of the user's directories and the switch for
 * automatic updates. Each page gets its conflict counts before it enters the cache. A switch is
 * saved on the server first, then written into the cached rows, and finally confirmed by a reload,
 * so the saved value shows without waiting for the list.
 */
import { type InfiniteData, useQuery, useQueryClient } from '@tanstack/react-query';
import type { CompilationListItem, CompileConfigRecord } from '@workspace-ui/server/compile-records';
import type { CompilationListPage, CompileDataSource } from '../model/compile-data-source';
import type { TaskManagementScope } from '../model/task-management-scope';
import { annotateConflictCounts } from './annotate-conflict-counts';
import { CompileQueryKeys, TaskManagementQueryKeys } from './query-keys';
import { type CursorPages, useCursorPages } from './use-cursor-pages';

interface AutoUpdateChange {
  name: string;
  autoUpdate: boolean;
  /**
   * Compared with the row's owner, where absent and empty count as equal. A change without an
   * owner therefore leaves rows with an owner as they are until the reload.
   */
  ownerUserId?: string;
}

export interface CompilationList extends CursorPages<CompilationListPage> {
  /** The root of the current user's directories. Absent until it is known. */
  userRoot?: string;
  /** Absent when the data source can't switch automatic updates. */
  setAutoUpdate?(change: AutoUpdateChange): Promise<CompileConfigRecord>;
}

/** Reads the compile tasks of a scope, each with its number of conflicts. */
export function useCompilationList(
  scope: TaskManagementScope,
  dataSource: CompileDataSource,
  enabled: boolean,
): CompilationList {
  const { listCompilations, countCompilationConflicts: count, setCompilationAutoUpdate } = dataSource;
  const queries = useQueryClient();
  const queryKey = CompileQueryKeys.configs(scope);
  const list = useCursorPages<CompilationListPage>({
    queryKey,
    enabled: enabled && Boolean(listCompilations),
    async read(cursor, signal) {
      if (!listCompilations) throw new Error('Compilation queries are unavailable');
      const { items, nextCursor = '' } = await listCompilations(signal, cursor);
      return {
        items: count ? await annotateConflictCounts(items, { queries, scope, count, signal }) : items,
        nextCursor,
      };
    },
    isActive: () => true,
  });

  const { readUserRoot } = dataSource;
  // Waits until a loaded row names an owner, and never turns stale on its own, so one successful
  // read serves the scope.
  const { data: userRoot } = useQuery({
    queryKey: TaskManagementQueryKeys.userRoot(scope),
    // A query function must not resolve to undefined, so a missing root is cached as null and
    // turned back into undefined in the result.
    queryFn: async ({ signal }) => (await readUserRoot?.(signal)) ?? null,
    enabled: list.pages.some((page) => page.items.some((item) => item.ownerUserId)),
    staleTime: Number.POSITIVE_INFINITY,
  });

  async function setAutoUpdate(change: AutoUpdateChange) {
    if (!setCompilationAutoUpdate) throw new Error('Updating compilation schedules is unavailable');
    // `exact` limits the first call to the list itself. The second works by prefix, so it also
    // reaches the details, runs and outputs cached under this task's name.
    const refresh = () => {
      void queries.invalidateQueries({ queryKey, exact: true });
      void queries.invalidateQueries({ queryKey: CompileQueryKeys.config(scope, change.name) });
    };
    const { name, autoUpdate, ownerUserId } = change;
    // A change whose response was lost may be stored.
    const saved = await setCompilationAutoUpdate(name, autoUpdate, ownerUserId).catch((error) => {
      refresh();
      throw error;
    });
    // A list response that is under way may be older than the change.
    await queries.cancelQueries({ queryKey, exact: true });
    // If no list is cached, the updater returns undefined and the cache stays empty.
    queries.setQueryData<InfiniteData<CompilationListPage>>(
      queryKey,
      (data) => data && { ...data, pages: data.pages.map((page) => withSavedSchedule(page, change, saved)) },
      // Only one row is new, so keep the time of the last read.
      { updatedAt: list.query.dataUpdatedAt },
    );
    // Has to follow the write, because setting data clears the stale mark of a query, and the
    // cancellation above would stop a reload begun earlier.
    refresh();
    return saved;
  }

  return {
    ...list,
    userRoot: userRoot ?? undefined,
    setAutoUpdate: setCompilationAutoUpdate && setAutoUpdate,
  };
}

function withSavedSchedule(
  page: CompilationListPage,
  { name, ownerUserId = '' }: AutoUpdateChange,
  { autoUpdate, schedule }: CompileConfigRecord,
): CompilationListPage {
  // Different owners can have tasks of the same name, so both parts must match: 'wiki' of 'bob'
  // leaves 'wiki' of 'ann' alone.
  const isChanged = (item: CompilationListItem) =>
    item.name === name && (item.ownerUserId ?? '') === ownerUserId;
  // Builds new objects instead of changing cached ones, since React and the query cache detect
  // changes by identity. Rows that don't match keep theirs.
  return {
    ...page,
    items: page.items.map((item) =>
      isChanged(item) ? { ...item, autoUpdate, schedule: schedule ?? undefined } : item,
    ),
  };
}
