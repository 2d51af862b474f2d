/*
 * Joins the paged listings and the search into the one tree that the picker shows. Both hooks run
 * on each render, but the trimmed query decides which of them may read: a blank one enables the
 * listings, any other the search. Both build their cache keys on the same base key, which lets the
 * search reuse pages that were listed before.
 */
import { hashKey, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import type { TaskManagementScope } from '../../model/task-management-scope';
import { CompileQueryKeys } from '../../queries/query-keys';
import { useLifetime } from '../access/use-lifetime';
import { currentUserRoot, resolveHomeAlias } from '../selection/user-root';
import { type CompileDirectoryTree, flattenRows } from './compile-directory-tree';
import { buildLevelRows, isProvenMissing } from './listed-levels';
import { useDirectoryPages } from './use-directory-pages';
import { useDirectorySearch } from './use-directory-search';

interface BrowserOptions {
  scope: TaskManagementScope;
  /** The server's version, which is part of the cache keys. */
  version?: string;
  /** True while the picker is shown. */
  enabled: boolean;
  query: string;
}

/**
 * Stands in for expanding and loading more during a search, whose rows arrive all at once and are
 * shown expanded.
 */
const ignore = () => {};

/** Pages the server's tree into picker rows, or searches it while there is a query. */
export function useCompileDirectoryBrowser({
  scope,
  version,
  enabled,
  query,
}: BrowserOptions): CompileDirectoryTree {
  const { t } = useTranslate();
  const queries = useQueryClient();
  // The hash changes only with the key's content, so the memo below keeps one array for equal keys
  // and the effect doesn't clean up after every render.
  const baseKeyText = hashKey(CompileQueryKeys.directories(scope, version));
  // biome-ignore lint/correctness/useExhaustiveDependencies: keys are compared by value
  const baseKey = useMemo(() => CompileQueryKeys.directories(scope, version), [baseKeyText]);
  const lifetime = useLifetime(`${baseKeyText}:${enabled}`);
  const keyword = query.trim();
  const userRoot = currentUserRoot(scope);
  // During a search the listings stop reading but keep their expanded paths, so clearing the query
  // brings the same tree back.
  const pages = useDirectoryPages(baseKey, enabled && keyword === '');
  const search = useDirectorySearch(baseKey, keyword, enabled);

  // Cancels reads when the picker closes, the key changes or the component unmounts. Reads that
  // something else still observes aren't inactive and go on.
  useEffect(() => {
    if (!enabled) return;
    // The reads count as inactive only once their observers have been updated too.
    return () => queueMicrotask(() => void queries.cancelQueries({ queryKey: baseKey, type: 'inactive' }));
  }, [queries, baseKey, enabled]);

  if (keyword !== '') {
    const parents = flattenRows(search.nodes).filter((row) => row.children);
    return {
      ...search,
      userRoot,
      expandedPaths: parents.map((row) => row.key),
      expand: ignore,
      loadMore: ignore,
      isLoading: enabled && search.isLoading,
      // Search rows are only the matches, so a path that isn't among them proves nothing.
      isMissingPath: () => false,
      isFiltering: true,
    };
  }
  return {
    ...buildLevelRows(pages.levels, t),
    userRoot,
    expandedPaths: pages.expandedPaths,
    expand: pages.expand,
    // Does nothing once the picker is hidden or its lifetime has ended, so a late click starts no
    // read.
    loadMore(action) {
      if (enabled && !lifetime().aborted) pages.loadMore(action);
    },
    isLoading: enabled && pages.isLoading,
    isLoadingMore: false,
    isRetrying: pages.isRetrying,
    retry() {
      if (enabled) void pages.retry(lifetime());
    },
    // The home alias is resolved first, because the levels are keyed by full paths.
    isMissingPath: (path) => enabled && isProvenMissing(resolveHomeAlias(path, userRoot), pages.levels),
    isFiltering: false,
  };
}
