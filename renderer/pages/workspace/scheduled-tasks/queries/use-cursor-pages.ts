import {
  hashKey,
  type InfiniteData,
  type QueryKey,
  type UseInfiniteQueryResult,
  useInfiniteQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useLayoutEffect, useRef } from 'react';
import { useTranslate } from '../frame/text-contexts';
import type { CursorPage } from '../model/compile-data-source';
import { pollInterval } from './poll-interval';
import { COMPILE_REFRESH_MS } from './query-keys';

/** The paging state that a list's footer or pager shows. */
export interface CursorPagination {
  hasMore: boolean;
  loadedBatchCount: number;
  /** Any fetch is running: a page, a refresh or a poll. */
  isLoading: boolean;
  error?: string;
  onLoadMore(): void;
  onRetry(): void;
}

export interface CursorPages<Page> {
  query: UseInfiniteQueryResult<InfiniteData<Page, string>>;
  pages: Page[];
  /** Reloads every loaded page. */
  retry(): void;
  pagination: CursorPagination;
}

interface CursorPagesOptions<Page> {
  queryKey: QueryKey;
  enabled: boolean;
  /** The first page has no cursor. */
  read(cursor: string | undefined, signal: AbortSignal): Promise<Page>;
  /** Whether to poll the pages. Without it they are read again only on request, on mount and on focus. */
  isActive?(pages: readonly Page[]): boolean;
}

const NO_PAGES: never[] = [];

/** A cached read that the server pages with cursors. A cursor that repeats ends the paging with an error. */
export function useCursorPages<Page extends CursorPage>({
  queryKey,
  enabled,
  read,
  isActive,
}: CursorPagesOptions<Page>): CursorPages<Page> {
  const { t } = useTranslate();
  const query = useInfiniteQuery<Page, Error, InfiniteData<Page, string>, QueryKey, string>({
    queryKey,
    enabled,
    queryFn: ({ pageParam, signal }) => read(pageParam || undefined, signal),
    initialPageParam: '',
    getNextPageParam: ({ nextCursor }, _pages, _cursor, used) =>
      nextCursor && !used.includes(nextCursor) ? nextCursor : undefined,
    staleTime: COMPILE_REFRESH_MS,
    retry: false,
    refetchOnWindowFocus: true,
    refetchInterval: ({ state }) => (isActive?.(state.data?.pages ?? NO_PAGES) ? pollInterval(state) : false),
  });
  const mayFetch = useFetchGuard(queryKey, enabled);
  const pages = query.data?.pages ?? NO_PAGES;
  const nextCursor = pages.at(-1)?.nextCursor;
  const hasRepeatedCursor = Boolean(nextCursor && query.data?.pageParams.includes(nextCursor));

  function retry() {
    if (mayFetch()) void query.refetch({ cancelRefetch: false });
  }

  function loadMore() {
    if (query.hasNextPage && mayFetch()) void query.fetchNextPage({ cancelRefetch: false });
  }

  function pagingError() {
    if (hasRepeatedCursor) return t('compile_cursor_repeated', {}, '分页游标重复，请重新加载');
    return query.isFetchNextPageError ? t('compile_page_failed', {}, '加载下一页失败，请重试') : undefined;
  }

  return {
    query,
    pages,
    retry,
    pagination: {
      hasMore: query.hasNextPage,
      loadedBatchCount: pages.length,
      isLoading: query.isFetching,
      error: pagingError(),
      onLoadMore: loadMore,
      onRetry: hasRepeatedCursor ? retry : loadMore,
    },
  };
}

/** Returns a test that fails while a fetch runs, and for a callback kept from a render with another key. */
function useFetchGuard(queryKey: QueryKey, enabled: boolean): () => boolean {
  const queries = useQueryClient();
  const identity = enabled ? hashKey(queryKey) : undefined;
  const current = useRef(identity);
  useLayoutEffect(() => {
    current.current = identity;
    return () => {
      current.current = undefined;
    };
  }, [identity]);
  return () => enabled && current.current === identity && !queries.isFetching({ queryKey, exact: true });
}
