import { forEachConcurrently } from '@shared/for-each-concurrently';
import type { QueryClient } from '@tanstack/react-query';
import type { CompilationListItem } from '@workspace-ui/server/compile-records';
import type { TaskManagementScope } from '../model/task-management-scope';
import { TaskManagementQueryKeys } from './query-keys';

interface ConflictCounting {
  queries: QueryClient;
  scope: TaskManagementScope;
  count(toUri: string, signal: AbortSignal): Promise<number>;
  signal: AbortSignal;
}

const PARALLEL_SEARCHES = 4;

/** Longer than the interval of the list's polls, since each count is a text search. */
const LISTED_COUNT_FRESH_MS = 60_000;

/** Adds each target's number of conflicts to its rows. A target whose search fails gets no number. */
export async function annotateConflictCounts(
  items: CompilationListItem[],
  { queries, scope, count, signal }: ConflictCounting,
): Promise<CompilationListItem[]> {
  const counts = new Map<string, number | undefined>();
  const targets = new Set(items.map((item) => item.toUri));
  await forEachConcurrently(targets, PARALLEL_SEARCHES, async (toUri) => {
    signal.throwIfAborted();
    const counting = queries.fetchQuery({
      queryKey: TaskManagementQueryKeys.compilationConflicts(scope, toUri),
      // The next load of the list may join this search, so aborting this load must not abort it.
      queryFn: (search) => count(toUri, search.signal),
      staleTime: LISTED_COUNT_FRESH_MS,
      retry: false,
    });
    counts.set(toUri, await counting.catch(() => undefined));
  });
  signal.throwIfAborted();
  return items.map((item) => ({
    ...item,
    conflictFileCount: counts.get(item.toUri) ?? item.conflictFileCount,
  }));
}
