import type { QueryClient } from '@tanstack/react-query';
import type { CompilationListItem } from '../model/compile-records';
import type { TaskManagementScope } from '../model/task-management-scope';
import { TaskManagementQueryKeys } from './query-keys';

interface ConflictCounting {
  queries: QueryClient;
  scope: TaskManagementScope;
  count(toUri: string, signal: AbortSignal): Promise<number>;
  signal: AbortSignal;
}

const PARALLEL_SEARCHES = 4;
const COUNT_FRESH_MS = 10_000;

/** Adds each target's number of conflicts to its rows. A target whose search fails gets no number. */
export async function annotateConflictCounts(
  items: CompilationListItem[],
  { queries, scope, count, signal }: ConflictCounting,
): Promise<CompilationListItem[]> {
  const counts = new Map<string, number | undefined>();
  // The workers share one iterator, so each target is taken once.
  const targets = new Set(items.map((item) => item.toUri)).values();

  async function countRemaining() {
    for (const toUri of targets) {
      signal.throwIfAborted();
      const counting = queries.fetchQuery({
        queryKey: TaskManagementQueryKeys.compilationConflicts(scope, toUri),
        queryFn: () => count(toUri, signal),
        staleTime: COUNT_FRESH_MS,
        retry: false,
      });
      counts.set(toUri, await counting.catch(() => undefined));
    }
  }

  await Promise.all(Array.from({ length: PARALLEL_SEARCHES }, countRemaining));
  signal.throwIfAborted();
  return items.map((item) => ({
    ...item,
    conflictFileCount: counts.get(item.toUri) ?? item.conflictFileCount,
  }));
}
