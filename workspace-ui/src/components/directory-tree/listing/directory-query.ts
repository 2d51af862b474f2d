import { type InfiniteData, infiniteQueryOptions } from '@tanstack/react-query';
import { QueryKeys } from '@workspace-ui/client/scoped/request-scope';
import type { UserRootMode } from '@workspace-ui/context/user-root-mode';
import { attachSpansToData, attachSpansToResult, spansForData } from '@workspace-ui/monitoring/data-spans';
import type { MonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import {
  DIRECTORY_PAGE_SIZE,
  type DirectoryEntry,
  isUsersDirectory,
  listDirectoryPage,
  listingParameters,
} from '@workspace-ui/server/directory-pages';
import type { DirectoryRequest } from './use-directory-request';

export interface DirectoryPage {
  entries: DirectoryEntry[];
  hasMore: boolean;
  nextOffset: number;
}

export type DirectoryPages = InfiniteData<DirectoryPage, number>;

export interface DirectoryQueryOptions {
  /** Keeps the pages apart from those of other trees in the same scope. */
  cacheScopeKey?: string;
  userRootMode?: UserRootMode;
  /** Returns the error that the next request retries, once. */
  takeRetryCause?(): unknown;
}

const FOCUS_REFETCH_AGE_MS = 30 * 60_000;

/** The paged query of one directory, shared by every view of the scope. */
export function directoryQueryOptions(
  request: DirectoryRequest,
  uri: string,
  { cacheScopeKey, userRootMode = 'all', takeRetryCause }: DirectoryQueryOptions = {},
) {
  const parameters = {
    ...listingParameters(uri),
    userRootMode: isUsersDirectory(uri) ? userRootMode : undefined,
  };
  const directoryKey = QueryKeys.directory(request.scope, parameters);
  const queryKey: readonly unknown[] = cacheScopeKey ? [...directoryKey, cacheScopeKey] : directoryKey;
  // While a refetch runs, the cache still holds the old pages, so the new URIs are carried from page to page.
  let carried: { signal: AbortSignal; seen: Set<string> } | undefined;

  async function fetchPage(offset: number, signal: AbortSignal): Promise<DirectoryPage> {
    const { client, options } = await request.current();
    const query = request.queryClient.getQueryCache().find<DirectoryPages>({ queryKey });
    const cached = query?.state.data;
    const seen = offset > 0 && carried?.signal === signal ? carried.seen : urisBefore(cached, offset);
    const operations: MonitoredOperation[] = [];

    const read = async (at: number): Promise<DirectoryPage> => {
      const listOptions = { retryError: takeRetryCause?.(), userRootMode };
      const { entries, hasMore, monitoring } = await listDirectoryPage(
        client,
        uri,
        at,
        { ...options, signal },
        listOptions,
      );
      if (hasMore && entries.every((entry) => seen.has(entry.uri))) {
        const error = new Error('Directory listing did not advance');
        monitoring?.fail(error, 'protocol');
        throw error;
      }
      for (const entry of entries) seen.add(entry.uri);
      if (monitoring) operations.push(monitoring);
      return { entries, hasMore, nextOffset: at + DIRECTORY_PAGE_SIZE };
    };

    carried = undefined;
    let page = await read(offset);
    // A refetch asks for as many pages as were cached. The last one takes in whatever else is needed.
    const endsRefetch = cached !== undefined && offset === (cached.pages.length - 1) * DIRECTORY_PAGE_SIZE;
    while (page.hasMore && endsRefetch && fallsShortOf(cached, page, seen)) {
      const next = await read(page.nextOffset);
      page = { ...next, entries: [...page.entries, ...next.entries] };
    }
    carried = { signal, seen };
    if (query) attachOperations(query, page, operations, offset > 0);
    return page;
  }

  return infiniteQueryOptions({
    queryKey,
    initialPageParam: 0,
    // The server may run on this machine, so being offline says nothing.
    networkMode: 'always',
    queryFn: ({ pageParam, signal }) => fetchPage(pageParam, signal),
    getNextPageParam: (page: DirectoryPage) => (page.hasMore ? page.nextOffset : undefined),
    refetchOnWindowFocus: ({ state }) => {
      const settledAt = Math.max(state.dataUpdatedAt, state.errorUpdatedAt);
      return settledAt > 0 && Date.now() - settledAt > FOCUS_REFETCH_AGE_MS;
    },
  });
}

function urisBefore(cached: DirectoryPages | undefined, offset: number): Set<string> {
  const pages = cached?.pages.filter((page) => page.nextOffset <= offset) ?? [];
  return new Set(pages.flatMap((page) => page.entries.map((entry) => entry.uri)));
}

/** A refetch goes on until it shows what the old listing showed: its end, its length and its directories. */
function fallsShortOf(old: DirectoryPages, page: DirectoryPage, seen: ReadonlySet<string>): boolean {
  const last = old.pages.at(-1)!;
  if (!last.hasMore || page.nextOffset < last.nextOffset) return true;
  return old.pages.some(({ entries }) =>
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
