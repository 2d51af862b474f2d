import { ancestorUris, listedSpelling } from '@ui-base/resource-uri/tree-uri';
import { ValueStore } from '@ui-base/state/value-store';
import { isServerOutage, outageDelay } from '@workspace-ui/client/kx-client-error';
import { joinSignals } from '@workspace-ui/client/request-options';
import { Expansion, type ExpansionSnapshot } from './expansion/expansion';
import { restoreSavedExpansion, type UnresolvedExpansion } from './expansion/restore-saved-expansion';
import { knownHomeOf, resolveHomeUri } from './home-resolution';
import { type DirectoryListing, findCanonicalKey, isSettledListing } from './listing/directory-listing';
import type { DirectoryQueryOptions } from './listing/directory-query';
import { DirectoryStore } from './listing/directory-store';
import type { FetchMode } from './listing/observed-directory';
import type { DirectoryRequest } from './listing/use-directory-request';
import type { EntryRow } from './tree-row';

export interface TreeSessionState {
  expansion: Expansion;
  /** The initial load or a restore pass is running. */
  initializing: boolean;
  unresolved: UnresolvedExpansion;
}

export interface TreeSessionOptions extends DirectoryQueryOptions {
  saved?: Partial<ExpansionSnapshot>;
}

/** How long after a failure the tree looks whether the server is back. */
const RECOVERY_DELAY_MS = 5000;

/** One directory shown as a tree, for one request scope: its listings, its expansion and the user's home. */
export class TreeSession {
  readonly store: DirectoryStore;
  readonly state: ValueStore<TreeSessionState>;
  /** Settles when the current initial load or restore pass ends. Never rejects. */
  initialLoad: Promise<void> = Promise.resolve();
  readonly #saved: readonly string[] | undefined;
  #lifetime = new AbortController();
  #pass: AbortController | undefined;
  #homeAtLastPass: string | undefined;
  #isRestoreQueued = false;
  #recovery: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly request: DirectoryRequest,
    readonly rootUri: string,
    { saved, cacheScopeKey, userRootMode }: TreeSessionOptions = {},
  ) {
    this.store = new DirectoryStore(request, rootUri, { cacheScopeKey, userRootMode });
    const expansion = Expansion.initial(rootUri, saved).withHome(knownHomeOf(request.options.userId));
    this.#saved = saved && expansion.fields.expanded.filter((uri) => uri !== rootUri);
    const unresolved = new Map(this.#saved?.length ? [[rootUri, this.#saved]] : []);
    this.state = new ValueStore<TreeSessionState>({ expansion, initializing: true, unresolved });
  }

  get expansion(): Expansion {
    return this.state.getSnapshot().expansion;
  }

  /** Aborts when the session ends. Long walks stop there. */
  get signal(): AbortSignal {
    return joinSignals(this.#lifetime.signal, this.request.signal);
  }

  /** Returns the function that ends the session. */
  activate(): () => void {
    if (this.#lifetime.signal.aborted) this.#lifetime = new AbortController();
    // A query that gets its first observer after it has loaded would be fetched a second time.
    const unsubscribe = this.store.subscribe(() => this.#awaitRecovery());
    return () => {
      this.#lifetime.abort();
      clearTimeout(this.#recovery);
      this.#recovery = undefined;
      unsubscribe();
    };
  }

  /** Loads the root, and then restores the saved expansion or else opens the path to `initialUri`. */
  initialize(initialUri?: string): void {
    this.#startPass(async (signal) => {
      const root = await this.store.load(this.rootUri, 'first', signal);
      if (this.#saved) return this.#restore(root, signal, false);
      for (const uri of ancestorUris(this.rootUri, initialUri)) {
        if ((await this.store.load(uri, 'first', signal))?.error) return;
        this.#update({ expansion: this.expansion.withOpened(uri) });
      }
    });
  }

  async resolveHome(signal?: AbortSignal): Promise<string | undefined> {
    const joined = joinSignals(signal, this.signal);
    joined.throwIfAborted();
    if (this.expansion.fields.home) return this.expansion.fields.home;
    const home = await resolveHomeUri(this.request.client, { ...this.request.options, signal: joined });
    if (!home) return undefined;
    this.#update({ expansion: this.expansion.withHome(home) });
    void this.#queueRestore();
    return home;
  }

  /** Like the store's `load`, but an abort resolves with nothing. */
  fetchPage(
    uri: string,
    mode: FetchMode = 'first',
    signal?: AbortSignal,
  ): Promise<DirectoryListing | undefined> {
    return this.store.load(uri, mode, joinSignals(signal, this.signal)).catch(() => undefined);
  }

  /** Opens a directory without loading it. */
  expandForNavigation(uri: string): void {
    if (!this.expansion.isExpanded(uri)) this.#edit(uri, true);
  }

  async open(uri: string): Promise<void> {
    const loading = this.fetchPage(uri);
    this.#edit(uri, true);
    await loading;
  }

  async openPath(target: string): Promise<void> {
    const { signal } = this;
    for (const [depth] of ancestorUris(this.rootUri, target).entries()) {
      // Each listing may tell how the next directory on the way is spelt.
      const uri = ancestorUris(this.rootUri, this.listedUri(target))[depth]!;
      if (!signal.aborted) await this.open(uri);
    }
  }

  /** Returns the URI as the loaded listings spell it. */
  listedUri(uri: string): string {
    if (!uri.includes('%')) return uri;
    const { identify } = this.expansion;
    const listings = [...this.store.getSnapshot().values()];
    const listed = new Set(listings.flatMap(({ entries }) => entries.map((entry) => identify(entry.uri))));
    return listedSpelling(uri, (spelling) => listed.has(identify(spelling)));
  }

  async toggleExpand({ uri, disabled }: EntryRow): Promise<void> {
    if (disabled) return;
    if (this.expansion.isExpanded(uri)) this.#edit(uri, false);
    else await this.open(uri);
  }

  async retry(uri: string, mode: 'refetch' | 'probe' = 'refetch'): Promise<void> {
    if (isSettledListing(await this.fetchPage(uri, mode))) void this.#queueRestore();
  }

  async refresh(uri?: string): Promise<void> {
    await this.store.refresh(uri && findCanonicalKey(this.store.getSnapshot(), uri, this.expansion.identify));
    if (!uri) void this.#queueRestore();
  }

  /** Tries one listing that failed for want of a server now and then, and the others as soon as it has loaded. */
  #awaitRecovery(): void {
    const { store } = this;
    const failed = () =>
      [...store.getSnapshot()].flatMap(([uri, { error }]) => (isServerOutage(error) ? [uri] : []));
    const [next] = failed();
    if (this.#recovery !== undefined || next === undefined) return;
    const delay = outageDelay(store.getSnapshot().get(next)?.error, RECOVERY_DELAY_MS);
    this.#recovery = setTimeout(async () => {
      const { signal } = this;
      const [first, ...others] = failed();
      if (first !== undefined) await this.retry(first, 'probe');
      if (first !== undefined && !failed().includes(first))
        await Promise.all(others.map((uri) => this.retry(uri, 'probe')));
      if (signal.aborted) return;
      this.#recovery = undefined;
      this.#awaitRecovery();
    }, delay);
  }

  #edit(uri: string, isOpen: boolean): void {
    this.#update({ expansion: this.expansion.edit(uri, isOpen) });
  }

  #update(changes: Partial<TreeSessionState>): void {
    this.state.set({ ...this.state.getSnapshot(), ...changes });
  }

  #startPass(run: (signal: AbortSignal) => Promise<void>): void {
    this.#pass?.abort();
    this.#pass = new AbortController();
    const signal = joinSignals(this.#pass.signal, this.signal);
    this.#homeAtLastPass = this.expansion.fields.home;
    this.#update({ initializing: true });
    this.initialLoad = run(signal)
      // Only an abort rejects: a failed request shows in its listing.
      .catch(() => {})
      .then(() => {
        if (!signal.aborted) this.#update({ initializing: false });
      });
  }

  async #restore(
    root: DirectoryListing | undefined,
    signal: AbortSignal,
    reuseListings: boolean,
  ): Promise<void> {
    const source = {
      loadFirstPage: async (uri: string) => {
        const known = this.store.getSnapshot().get(uri);
        return reuseListings && isSettledListing(known) ? known : this.store.load(uri, 'first', signal);
      },
      loadNextPage: (uri: string) => this.store.load(uri, 'next', signal),
      expansion: () => this.expansion,
      resolveHome: () => this.resolveHome(signal),
      restoreListed: (uri: string) => this.#update({ expansion: this.expansion.restoreListed(uri) }),
    };
    const unresolved = await restoreSavedExpansion(source, this.rootUri, root, this.#saved ?? []);
    if (!signal.aborted) this.#update({ unresolved });
  }

  /** Tries again, after the running pass, to reach the saved directories that are still unresolved. */
  async #queueRestore(): Promise<void> {
    if (!this.#saved || this.#isRestoreQueued) return;
    this.#isRestoreQueued = true;
    await this.initialLoad;
    this.#isRestoreQueued = false;
    const isDue =
      this.state.getSnapshot().unresolved.size > 0 || this.expansion.fields.home !== this.#homeAtLastPass;
    if (!isDue || this.signal.aborted) return;
    this.#startPass((signal) => this.#restore(this.store.getSnapshot().get(this.rootUri), signal, true));
  }
}
