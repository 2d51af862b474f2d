import { toError } from '@shared/thrown-values';
import { InfiniteQueryObserver } from '@tanstack/react-query';
import {
  DIRECTORY_PAGE_SIZE,
  type DirectoryEntry,
  LARGE_PAGE_SIZE,
} from '@workspace-ui/server/directory-pages';
import type { DirectoryListing } from './directory-listing';
import { DirectoryLoadMonitor } from './directory-load-monitor';
import { type DirectoryPages, type DirectoryQueryOptions, directoryQueryOptions } from './directory-query';
import type { DirectoryRequest } from './use-directory-request';

/**
 * "many" reads a larger next page, on the way to a certain entry. "probe" is a refetch that nobody asked for, so the
 * last error stays until it has ended.
 */
export type FetchMode = 'first' | 'next' | 'many' | 'refetch' | 'probe';

const NO_ENTRIES: readonly DirectoryEntry[] = [];

/** One directory's query, as one store sees it. */
export class ObservedDirectory {
  readonly options;
  adoptedFrom: string | undefined;
  readonly #request: DirectoryRequest;
  readonly #observer;
  readonly #monitor: DirectoryLoadMonitor;
  #unsubscribe: (() => void) | undefined;
  #retryCause: unknown;
  #pageSize = DIRECTORY_PAGE_SIZE;
  #isProbe = false;
  #read: { data: unknown; listing: DirectoryListing } | undefined;

  constructor(request: DirectoryRequest, uri: string, options: DirectoryQueryOptions) {
    this.#request = request;
    this.options = directoryQueryOptions(request, uri, {
      ...options,
      takeRetryCause: this.#takeRetryCause,
      pageSize: () => this.#pageSize,
    });
    this.#observer = new InfiniteQueryObserver(request.queryClient, this.options);
    this.#monitor = new DirectoryLoadMonitor(request.client, 'file_browser_directory_load');
  }

  get state() {
    return this.#observer.getCurrentQuery().state;
  }

  listen(onChange: () => void): void {
    this.#unsubscribe ??= this.#observer.subscribe(onChange);
  }

  stopListening(): void {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
    this.#monitor.stop();
  }

  /** Joins a fetch that is already running. Never rejects: a failure shows in the listing. */
  async fetch(mode: FetchMode): Promise<void> {
    this.#retryCause = this.state.error ?? undefined;
    this.#isProbe = mode === 'probe';
    this.#pageSize = mode === 'many' ? LARGE_PAGE_SIZE : DIRECTORY_PAGE_SIZE;
    if (mode === 'next' || mode === 'many') await this.#observer.fetchNextPage({ cancelRefetch: false });
    else if (mode === 'refetch' || mode === 'probe') await this.#observer.refetch({ cancelRefetch: false });
    else
      await this.#request.queryClient.fetchInfiniteQuery({ ...this.options, staleTime: 0 }).catch(() => {});
    // A write elsewhere cancels the scope's fetches and starts them again. Wait for the new one.
    if (!this.state.data && !this.state.error && this.#unsubscribe) await this.fetch('refetch');
  }

  /** Fetches the directory again, in place of a fetch that may be waiting for a server that never responds. */
  async restart(): Promise<void> {
    const { queryKey } = this.options;
    await this.#request.queryClient.cancelQueries({ queryKey, exact: true });
    await this.fetch('refetch');
  }

  /** Returns the same object for as long as nothing has changed. */
  read(): DirectoryListing {
    this.#observer.updateResult();
    const result = this.#observer.getCurrentResult();
    const before = this.#read;
    const data = result.data as DirectoryPages | undefined;
    const earlierError = this.#isProbe && result.isPending ? before?.listing.error : undefined;
    const listing: DirectoryListing = {
      entries: before && before.data === data ? before.listing.entries : uniqueEntries(data),
      ready: result.isFetched,
      loading: result.isFetching || result.isPending,
      hasMore: result.hasNextPage,
      error: result.error ? toError(result.error) : (earlierError ?? null),
      monitoring: this.#unsubscribe
        ? this.#monitor.update(this.#observer.getCurrentQuery(), result)
        : this.#monitor.stop(),
    };
    if (before && isSameListing(before.listing, listing)) return before.listing;
    this.#read = { data, listing };
    return listing;
  }

  readonly #takeRetryCause = (): unknown => {
    const cause = this.#retryCause;
    this.#retryCause = undefined;
    return cause;
  };
}

/** An entry that a change has moved onto the next page keeps its first place and takes its latest fields. */
function uniqueEntries(data: DirectoryPages | undefined): readonly DirectoryEntry[] {
  if (!data) return NO_ENTRIES;
  const entries = data.pages.flatMap((page) => page.entries);
  return [...new Map(entries.map((entry) => [entry.uri, entry])).values()];
}

function isSameListing(a: DirectoryListing, b: DirectoryListing): boolean {
  const fields = ['entries', 'ready', 'loading', 'hasMore', 'error'] as const;
  return (
    fields.every((field) => a[field] === b[field]) &&
    a.monitoring.length === b.monitoring.length &&
    a.monitoring.every(({ span }, index) => span === b.monitoring[index]?.span)
  );
}
