/*
 * Searches the tree for a keyword once typing has rested. The keyword is copied into state after a
 * delay, and the query is enabled only while the two agree. One query function then runs the
 * search, completes the hits, adds their ancestors and builds the rows, so a single signal cancels
 * the whole chain and the finished rows are cached by keyword.
 */
import { type QueryKey, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useCompilationSource } from '../../frame/compilation-source-context';
import { selectionKey } from '../selection/selection-rules';
import { buildSearchRows, completeSearchHits, type ListedEntries, withAncestors } from './search-hits';
import { type ListingPage, listingsKey } from './use-directory-pages';

const DEBOUNCE_MS = 300;

/** Searches the whole tree after a pause in typing. */
export function useDirectorySearch(baseKey: QueryKey, keyword: string, enabled: boolean) {
  const { source } = useCompilationSource();
  const queries = useQueryClient();
  const [settledKeyword, setSettledKeyword] = useState('');
  // Each change restarts the timer: keys typed at 0 and 200 ms lead to one search at 500 ms.
  useEffect(() => {
    const timer = setTimeout(() => setSettledKeyword(keyword), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [keyword]);
  const isSettled = keyword === settledKeyword;

  // Collects the entries of every cached listing page. If a path occurs twice, the later one wins.
  function listedEntries(): ListedEntries {
    const pages = queries.getQueriesData<ListingPage>({ queryKey: listingsKey(baseKey) });
    const items = pages.flatMap(([, page]) => page?.items ?? []);
    return new Map(items.map((item) => [selectionKey(item), item]));
  }

  const read = useQuery({
    queryKey: [...baseKey, 'search', keyword],
    async queryFn({ signal }) {
      // A source that can't search gives no hits and so an empty tree, not an error.
      const found = await source.searchDirectory?.(keyword, signal);
      const listed = listedEntries();
      const hits = await completeSearchHits(found?.items ?? [], listed, source.fileInfo, signal);
      return buildSearchRows(hits, await withAncestors(hits, listed, source.fileInfo, signal));
    },
    enabled: enabled && keyword !== '' && isSettled,
    retry: false,
    refetchOnWindowFocus: false,
  });

  // The pause in typing already counts as loading, so the picker doesn't take the missing rows for
  // an empty result.
  return {
    nodes: read.data ?? [],
    error: read.error ?? undefined,
    isLoading: !isSettled || read.isPending,
    isLoadingMore: read.data !== undefined && read.isFetching,
    isRetrying: read.isFetching && read.isFetched,
    retry: () => void read.refetch(),
  };
}
