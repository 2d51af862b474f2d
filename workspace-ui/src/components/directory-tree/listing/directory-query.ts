import { type InfiniteData, infiniteQueryOptions } from '@tanstack/react-query';
import { clamp } from '@ui-base/numbers/clamp';
import { mayHaveChanged } from '@workspace-ui/client/scoped/changed-uris';
import type { RefreshableQueryMeta } from '@workspace-ui/client/scoped/request-scheduler';
import { QueryKeys } from '@workspace-ui/client/scoped/request-scope';
import type { UserRootMode } from '@workspace-ui/context/user-root-mode';
import { attachSpansToData, attachSpansToResult, spansForData } from '@workspace-ui/monitoring/data-spans';
import type { MonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import {
  DIRECTORY_PAGE_SIZE,
  isUsersDirectory,
  LARGE_PAGE_SIZE,
  listDirectoryPage,
  listingParameters,
} from '@workspace-ui/server/directory-pages';
import { currentPages, type DirectoryPage, DirectoryPageReader } from './directory-page-reader';
import type { DirectoryRequest } from './use-directory-request';

export type DirectoryPages = InfiniteData<DirectoryPage, number>;

export interface DirectoryQueryOptions {
  /** Keeps the pages apart from those of other trees in the same scope. */
  cacheScopeKey?: string;
  userRootMode?: UserRootMode;
  /** Returns the error that the next request retries, once. */
  takeRetryCause?(): unknown;
  /** Returns how many entries to ask for when a further page is read. */
  pageSize?(): number;
}

const FOCUS_REFETCH_AGE_MS = 30 * 60_000;
/** A longer listing is refetched only after writes that may have changed it, or when it is opened. */
const LONG_LISTING = 2000;

/** The paged query of one directory, shared by every view of the scope. */
export function directoryQueryOptions(
  request: DirectoryRequest,
  uri: string,
  { cacheScopeKey, userRootMode = 'all', takeRetryCause, pageSize }: DirectoryQueryOptions = {},
) {
  const parameters = {
    ...listingParameters(uri),
    userRootMode: isUsersDirectory(uri) ? userRootMode : undefined,
  };
  const directoryKey = QueryKeys.directory(request.scope, parameters);
  const queryKey: readonly unknown[] = cacheScopeKey ? [...directoryKey, cacheScopeKey] : directoryKey;
  // While a refetch runs, the cache still holds the old pages, so the new ones are kept here.
  let refetched: { signal: AbortSignal; pages: DirectoryPage[] } | undefined;

  async function fetchPage(offset: number, signal: AbortSignal): Promise<DirectoryPage> {
    const { client, options } = await request.current();
    const query = request.queryClient.getQueryCache().find<DirectoryPages>({ queryKey });
    const cached = query?.state.data;
    const newPages = offset > 0 && refetched?.signal === signal ? refetched.pages : [];
    const isRefetch = offset === 0 || newPages.length > 0;
    const reader = new DirectoryPageReader(isRefetch ? newPages : (cached?.pages ?? []), (from, limit) => {
      const listOptions = { limit, retryError: takeRetryCause?.(), userRootMode };
      return listDirectoryPage(client, uri, from, { ...options, signal }, listOptions);
    });

    const cachedSize = cached?.pages[newPages.length]?.entries.length ?? 0;
    const refetchSize = clamp(cachedSize, DIRECTORY_PAGE_SIZE, LARGE_PAGE_SIZE);
    let page = await reader.read(isRefetch ? refetchSize : (pageSize?.() ?? DIRECTORY_PAGE_SIZE));
    // A refetch asks for as many pages as were cached. The last one takes in whatever else is needed.
    const endsRefetch = cached !== undefined && isRefetch && newPages.length === cached.pages.length - 1;
    while (page.hasMore && endsRefetch && fallsShortOf(cached, page, reader.seen)) {
      page = await reader.extend(page);
    }
    refetched = isRefetch ? { signal, pages: [...newPages, page] } : undefined;
    if (query) attachOperations(query, page, reader.operations, offset > 0);
    return page;
  }

  const meta: RefreshableQueryMeta = {
    needsRefresh(changed) {
      const data = request.queryClient.getQueryData<DirectoryPages>(queryKey);
      return (data?.pages.at(-1)?.nextOffset ?? 0) <= LONG_LISTING || mayHaveChanged(uri, changed);
    },
  };

  return infiniteQueryOptions({
    queryKey,
    meta,
    initialPageParam: 0,
    // The server may run on this machine, so being offline says nothing.
    networkMode: 'always',
    queryFn: ({ pageParam, signal }) => fetchPage(pageParam, signal),
    select: withoutReplacedPages,
    getNextPageParam: (page: DirectoryPage) => (page.hasMore ? page.nextOffset : undefined),
    refetchOnWindowFocus: ({ state }) => {
      const settledAt = Math.max(state.dataUpdatedAt, state.errorUpdatedAt);
      return settledAt > 0 && Date.now() - settledAt > FOCUS_REFETCH_AGE_MS;
    },
  });
}

function withoutReplacedPages(data: DirectoryPages): DirectoryPages {
  const pages = currentPages(data.pages);
  return pages.length === data.pages.length ? data : { ...data, pages: [...pages] };
}

/** A refetch goes on until it shows what the old listing showed: its end, its length and its directories. */
function fallsShortOf(old: DirectoryPages, page: DirectoryPage, seen: ReadonlySet<string>): boolean {
  const last = old.pages.at(-1)!;
  if (!last.hasMore || page.nextOffset < last.nextOffset) return true;
  return currentPages(old.pages).some(({ entries }) =>
    entries.some((entry) => entry.isDir === true && !seen.has(entry.uri)),
  );
}

function attachOperations(
  query: object,
  page: DirectoryPage,
  operations: MonitoredOperation[],
  isLaterPage: boolean,
) {
  const binding = operations[0]?.span.binding;
  if (!binding) return;
  const spans = operations.map(({ span }) => span);
  const earlier = isLaterPage ? spansForData(binding, [query]) : [];
  for (const span of spans) {
    attachSpansToResult(binding, page, span);
    for (const input of earlier) span.link(input, 'render-input');
  }
  attachSpansToData(binding, query, spans);
}
