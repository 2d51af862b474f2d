/*
 * Holds one observed query per directory URI and folds what they show into a single snapshot map
 * for the tree. Loading, adopting, refreshing and retiring change that set or start fetches, and
 * each ends in a publish, which reads every directory again. Query observers are attached only
 * while the store itself has subscribers. Once the request's signal has aborted, the snapshot
 * stays as it is.
 */
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import type { DirectoryListing, DirectorySnapshot } from './directory-listing';
import type { DirectoryQueryOptions } from './directory-query';
import { type FetchMode, ObservedDirectory } from './observed-directory';
import type { DirectoryRequest } from './use-directory-request';

/** The listings that one tree has asked for. Their pages live in the query cache, which all trees share. */
export class DirectoryStore implements Observable<DirectorySnapshot> {
  readonly #directories = new Map<string, ObservedDirectory>();
  readonly #snapshot = new ValueStore<DirectorySnapshot>(new Map());
  readonly #options: DirectoryQueryOptions;
  #subscribers = 0;

  constructor(
    readonly request: DirectoryRequest,
    rootUri: string,
    options: DirectoryQueryOptions = {},
  ) {
    this.#options = options;
    this.observe(rootUri);
  }

  readonly getSnapshot = this.#snapshot.getSnapshot;

  readonly subscribe = (listener: () => void): (() => void) => {
    const unsubscribe = this.#snapshot.subscribe(listener);
    this.#subscribers++;
    // A directory that is already listening ignores this, so a second subscriber attaches nothing
    // twice. The publish below catches up on cache changes made while nobody listened.
    for (const directory of this.#directories.values()) directory.listen(this.#publish);
    this.#publish();
    return () => {
      unsubscribe();
      if (--this.#subscribers > 0) return;
      for (const directory of this.#directories.values()) directory.stopListening();
    };
  };

  observe(uri: string): ObservedDirectory {
    const directory = this.#directories.get(uri) ?? new ObservedDirectory(this.request, uri, this.#options);
    this.#directories.set(uri, directory);
    if (this.#subscribers > 0) directory.listen(this.#publish);
    this.#publish();
    return directory;
  }

  /**
   * Fetches the loaded pages again, or the next one. Resolves with the listing, which holds any error, or with
   * nothing when the URI was retired meanwhile. Rejects only on an abort.
   */
  async load(
    uri: string,
    mode: FetchMode = 'first',
    signal?: AbortSignal,
  ): Promise<DirectoryListing | undefined> {
    // Both checks come before observe, so an aborted load adds no directory.
    this.request.signal?.throwIfAborted();
    signal?.throwIfAborted();
    const directory = this.observe(uri);
    try {
      await untilAborted(directory.fetch(mode), signal);
    } finally {
      // Without subscribers no observer reports the result, so it is published here, also after an
      // abort.
      this.#publish();
    }
    // Compares objects, not URIs: a directory retired and then observed again is a new object, and
    // this load no longer speaks for it.
    return this.#directories.get(uri) === directory ? this.getSnapshot().get(uri) : undefined;
  }

  /** Gives `uri` the pages of `source`, another spelling of the same directory, until its own have loaded. */
  adoptListing(uri: string, source: string, retireSource = false): void {
    if (this.request.signal?.aborted) return;
    const known = this.#directories.get(uri);
    if (known?.adoptedFrom !== source) {
      // Copied before observe publishes, so the first listing shown for this URI already has
      // entries.
      this.#copyPages(source, uri);
      const directory = this.observe(uri);
      directory.adoptedFrom = source;
      if (!known || directory.state.error) void directory.fetch('refetch');
    }
    if (retireSource) this.retireListing(source);
  }

  retireListing(uri: string): void {
    this.#directories.get(uri)?.stopListening();
    if (this.#directories.delete(uri)) this.#publish();
  }

  /** Fetches one directory again, observed or not, or else every observed one. */
  async refresh(uri?: string): Promise<void> {
    if (this.request.signal?.aborted) return;
    if (uri === undefined) {
      await Promise.all([...this.#directories.values()].map((directory) => directory.restart()));
    } else {
      // Peeking keeps an unobserved directory out of the snapshot, and "all" refetches its query
      // although nobody is listening to it.
      const { queryKey } = this.#peek(uri).options;
      await this.request.queryClient.invalidateQueries({ queryKey, exact: true, refetchType: 'all' });
    }
    this.#publish();
  }

  #peek(uri: string): ObservedDirectory {
    return this.#directories.get(uri) ?? new ObservedDirectory(this.request, uri, this.#options);
  }

  #copyPages(sourceUri: string, uri: string): void {
    const { data, dataUpdatedAt } = this.#peek(sourceUri).state;
    const { options, state } = this.#peek(uri);
    // The target keeps its own pages while it is fetching or when they are as new. With a source
    // from 500, a target from 700 stays and one from 300 is replaced. The copy keeps the source's
    // time, so it doesn't pass for fresh data.
    if (!data || state.fetchStatus !== 'idle' || (state.data && state.dataUpdatedAt >= dataUpdatedAt)) return;
    this.request.queryClient.setQueryData(options.queryKey, data, { updatedAt: dataUpdatedAt });
  }

  readonly #publish = (): void => {
    if (this.request.signal?.aborted) return;
    const next = new Map([...this.#directories].map(([uri, directory]) => [uri, directory.read()]));
    const before = this.getSnapshot();
    // Unchanged directories return the same listing object, so identity is enough. The size
    // catches a retired one: going from a and b to just a, every remaining listing still matches.
    const isSame =
      before.size === next.size && [...next].every(([uri, listing]) => before.get(uri) === listing);
    if (!isSame) this.#snapshot.set(next);
  };
}

/**
 * An abort ends only the waiting; the work goes on and can still fill the cache. The signal must
 * not have aborted before the call, as its event would not fire again.
 */
function untilAborted(work: Promise<void>, signal: AbortSignal | undefined): Promise<void> {
  if (!signal) return work;
  return new Promise((resolve, reject) => {
    const abort = () => reject(signal.reason);
    signal.addEventListener('abort', abort, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
  });
}
