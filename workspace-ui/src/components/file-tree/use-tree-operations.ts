/*
 * Turns the host's tree operations and callbacks into handlers that share one in-flight set. A
 * handler passes its key, operation and callback to guard, which drops the call while the same key
 * is pending, runs the operation, and then calls the callback unless the operation failed. Keys
 * join the action with the row id or uri, so different rows don't block each other.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import type { EntryRow, StateRow } from '@workspace-ui/components/directory-tree/tree-row';
import { useRef, useState } from 'react';
import type { FileTreeCallbacks, FileTreeOperations } from './file-tree-props';

/** A handler is absent when the host offers nothing for it. */
export type TreeHandlers = ReturnType<typeof useTreeOperations>['handlers'];

/** Wraps the host's operations so that none runs twice at once. The handlers keep their identity. */
export function useTreeOperations(operations: FileTreeOperations = {}, callbacks: FileTreeCallbacks) {
  const emit = useEmitEvent();
  const inFlight = useRef(new Set<string>());
  const [refreshing, setRefreshing] = useState(false);

  // Only a Promise is held in the set; a synchronous result goes straight on to onSuccess. A
  // missing operation gives undefined and counts as success, so a host that passes just a callback
  // is still told.
  async function guard(key: string, operation: () => unknown, onSuccess: () => void, event?: string) {
    if (inFlight.current.has(key)) return;
    // Sent before the operation runs, so a failed attempt is counted too, while a repeat dropped
    // above is not.
    if (event) emit(event);
    try {
      const result = operation();
      if (result instanceof Promise) {
        inFlight.current.add(key);
        await result;
      }
    } catch {
      // The host shows its own failures.
      return;
    } finally {
      inFlight.current.delete(key);
    }
    onSuccess();
  }

  const select = useStableCallback((row: EntryRow) =>
    guard(
      `select:${row.id}`,
      () => operations.select?.(row),
      () => callbacks.onSelect?.(row),
      'file_tree_entry_select',
    ),
  );
  const toggleExpand = useStableCallback((row: EntryRow) => {
    const event = row.expanded ? 'file_tree_directory_collapse' : 'file_tree_directory_expand';
    return guard(
      `toggle:${row.id}`,
      () => operations.toggleExpand?.(row),
      () => callbacks.onToggleExpand?.(row),
      event,
    );
  });
  const loadMore = useStableCallback((row: StateRow) =>
    guard(
      `load:${row.id}`,
      () => operations.loadMore?.(row),
      () => callbacks.onLoadMore?.(row),
    ),
  );
  const retry = useStableCallback((row: StateRow) =>
    guard(
      `retry:${row.id}`,
      () => operations.retry?.(row),
      () => callbacks.onRetry?.(row),
    ),
  );
  const openRetentionSettings = useStableCallback((uri: string) =>
    guard(
      `retention:${uri}`,
      () => operations.openRetentionSettings?.(uri),
      () => callbacks.onOpenRetentionSettings?.(uri),
    ),
  );
  const search = useStableCallback(() =>
    guard(
      'search',
      () => operations.search?.(),
      () => callbacks.onSearch?.(),
    ),
  );
  const refresh = useStableCallback(async () => {
    // guard makes this check as well, but a second call has to stop here, or it would reach
    // setRefreshing(false) while the first is still running.
    if (inFlight.current.has('refresh')) return;
    setRefreshing(true);
    await guard(
      'refresh',
      () => operations.refresh?.(),
      () => callbacks.onRefresh?.(),
    );
    setRefreshing(false);
  });

  // Selecting and expanding also work with a callback alone; the others need the operation itself.
  const handlers = {
    select: (operations.select ?? callbacks.onSelect) && select,
    toggleExpand: (operations.toggleExpand ?? callbacks.onToggleExpand) && toggleExpand,
    loadMore: operations.loadMore && loadMore,
    retry: operations.retry && retry,
    openRetentionSettings: operations.openRetentionSettings && openRetentionSettings,
    search: operations.search && search,
    refresh: operations.refresh && refresh,
  };
  return { handlers, refreshing };
}
