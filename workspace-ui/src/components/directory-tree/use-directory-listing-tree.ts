/*
 * Turns a directory on the server into rows for an expandable tree, and supplies the actions that
 * change it. A request scope yields the session; the session's listings and its state are
 * observed, and both feed a memoized layout that makes the rows. Effects then lead back from the
 * layout to the session: they resolve the home and adopt or retire the listings that the layout
 * names. Until there is a session, shared empty stores stand in for it, so the same hooks run with
 * or without a client.
 */
import { expandHomeAlias } from '@ui-base/resource-uri/halvet-uri';
import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { ValueStore } from '@ui-base/state/value-store';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { useUserRootMode } from '@workspace-ui/context/user-root-mode';
import { attachSpansToData } from '@workspace-ui/monitoring/data-spans';
import type { MonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Expansion, type ExpansionSnapshot } from './expansion/expansion';
import { type ExpansionListeners, useExpansionReporting } from './expansion/use-expansion-reporting';
import { type DirectorySnapshot, isSettledListing } from './listing/directory-listing';
import { type DirectoryRequest, useDirectoryRequest } from './listing/use-directory-request';
import { layOutTree, type TreeLayout } from './tree-layout';
import type { EntryRow } from './tree-row';
import { TreeSession, type TreeSessionState } from './tree-session';

export interface TreeExpansionOptions extends ExpansionListeners {
  /** A path to open at the start, when no saved expansion is given. */
  defaultExpandedUri?: string;
  /**
   * Only the list from the first render counts; later values are ignored.
   */
  defaultExpandedUris?: readonly string[];
  /** Wins over `defaultExpandedUris`. */
  defaultExpansionSnapshot?: ExpansionSnapshot;
}

export interface DirectoryTreeOptions extends TreeExpansionOptions {
  /** Without a client the tree waits. */
  client: KxClient | undefined;
  /**
   * A change starts a new session, and so does a change of `cacheScopeKey`.
   */
  rootUri: string;
  /**
   * Goes to the layout alone, so a change rearranges the rows and keeps the session.
   */
  hideDeniedEntries?: boolean;
  cacheScopeKey?: string;
  requestOptions?: RequestOptions;
}

/**
 * One instance at module level, so `useObservable` is given the same store on every render without
 * a session.
 */
const NO_LISTINGS = new ValueStore<DirectorySnapshot>(new Map());
/**
 * With `initializing` set, a tree without a session reports itself as initializing, unless the
 * request scope has an error.
 */
const NO_STATE = new ValueStore<TreeSessionState>({
  expansion: Expansion.initial(''),
  initializing: true,
  unresolved: new Map(),
});

/** Shows a directory of the server as the rows of an expandable tree. The actions keep their identity. */
export function useDirectoryListingTree(options: DirectoryTreeOptions) {
  const { client, rootUri, hideDeniedEntries, requestOptions } = options;
  const scope = useDirectoryRequest(client, requestOptions, 'file_browser_directory_load');
  const session = useTreeSession(scope.request, options);
  const dirs = useObservable(session?.store ?? NO_LISTINGS);
  const state = useObservable(session?.state ?? NO_STATE);
  const root = dirs.get(rootUri);
  const layout = useMemo(
    () => layOutTree(rootUri, dirs, state.expansion, hideDeniedEntries),
    [rootUri, dirs, state.expansion, hideDeniedEntries],
  );
  // A root that has no listing yet gives undefined, which counts as not ready.
  const isReady = root?.ready === true;
  const { home } = state.expansion.fields;

  // The comparison with false makes a missing root count as loading, so the home isn't asked for
  // before the root's listing is there.
  useReconciliation(session, layout, state.initializing, root?.loading !== false);
  useExpansionReporting(session, state, layout, root, options);
  const monitoring = useDirectoryLoadMonitoring(dirs, isReady);
  // Runs during render and not in an effect, so that the spans are already attached when a
  // component that shows the rows throws.
  useMemo(() => attachOperations(layout.rows, monitoring), [layout.rows, monitoring]);

  return {
    rows: layout.rows,
    isReady,
    isInitializing: state.initializing && !scope.error,
    error: scope.error ?? root?.error ?? null,
    monitoring,
    dirs,
    session,
    identifyUri: useCallback((uri: string) => expandHomeAlias(uri, home), [home]),
    resolveHome: useStableCallback(async (signal?: AbortSignal) => session?.resolveHome(signal)),
    open: useStableCallback(async (uri: string) => session?.open(uri)),
    openPath: useStableCallback(async (uri: string) => session?.openPath(uri)),
    toggleExpand: useStableCallback(async (row: EntryRow) => session?.toggleExpand(row)),
    loadMore: useStableCallback(async (uri: string) => {
      await session?.fetchPage(uri, 'next');
    }),
    retry: useStableCallback(async (uri: string) => (session ? session.retry(uri) : scope.retry())),
    refresh: useStableCallback(async (uri?: string) => (session ? session.refresh(uri) : scope.retry())),
  };
}

/** Makes the rows lead back to the loads that produced them, should they fail to render. */
export function attachOperations(data: object, operations: readonly MonitoredOperation[]): void {
  const spans = operations.map(({ span }) => span);
  // The binding of the first span serves for the whole list. Without operations nothing is
  // attached.
  if (spans[0]) attachSpansToData(spans[0].binding, data, spans);
}

function useTreeSession(request: DirectoryRequest | undefined, options: DirectoryTreeOptions) {
  const { rootUri, cacheScopeKey, defaultExpandedUri, defaultExpandedUris, defaultExpansionSnapshot } =
    options;
  const userRootMode = useUserRootMode();
  // `useState` keeps the first value, so a caller may pass a new array on each render without the
  // memo below building a new session.
  const [savedList] = useState(defaultExpandedUris && { expandedUris: defaultExpandedUris });
  // The snapshot belongs to the first session. Later ones are for another scope or root.
  const unusedSnapshot = useRef(defaultExpansionSnapshot);
  const session = useMemo(() => {
    // The snapshot wins over the list. It is only read here and is cleared in the layout effect,
    // so a render that React repeats or throws away doesn't use it up.
    const saved = unusedSnapshot.current ?? savedList;
    return request && new TreeSession(request, rootUri, { saved, cacheScopeKey, userRootMode });
  }, [request, rootUri, savedList, cacheScopeKey, userRootMode]);

  // React runs layout effects in the order of their declaration, so a new session is activated
  // before the next effect initializes it. What `activate` returns serves as the cleanup.
  useLayoutEffect(() => {
    if (session) unusedSnapshot.current = undefined;
    return session?.activate();
  }, [session]);
  // A changed `defaultExpandedUri` initializes the same session again without a new activation.
  useLayoutEffect(() => session?.initialize(defaultExpandedUri), [session, defaultExpandedUri]);
  return session;
}

/** Carries out what the layout asks for: resolves the home, and moves listings to the spelling that is shown. */
function useReconciliation(
  session: TreeSession | undefined,
  layout: TreeLayout,
  initializing: boolean,
  isRootLoading: boolean,
): void {
  // The effect depends on this result and not on the layout itself, so a new layout with the same
  // answer doesn't abort a lookup that is under way.
  const needsHome = !isRootLoading && (layout.mayBeCollapsed || (layout.mayBeExpanded && !initializing));
  useEffect(() => {
    if (!needsHome) return;
    const controller = new AbortController();
    // Without a home, the two spellings simply stay apart.
    session?.resolveHome(controller.signal).catch(() => {});
    // Ends the lookup when the session changes, the need goes away or the component unmounts.
    return () => controller.abort();
  }, [session, needsHome]);

  useEffect(() => {
    if (!session || initializing) return;
    for (const { uri, source, retireSource } of layout.replacements) {
      session.store.adoptListing(uri, source, retireSource);
    }
    for (const uri of layout.retirements) session.store.retireListing(uri);
  }, [session, layout, initializing]);
}

function useDirectoryLoadMonitoring(
  dirs: DirectorySnapshot,
  isRootReady: boolean,
): readonly MonitoredOperation[] {
  useEffect(() => {
    if (!isRootReady) return;
    // Listings that haven't settled wait for a later snapshot. Each new snapshot goes through the
    // settled ones again, so `ready` can be called more than once for one operation. A settled
    // listing without entries reports a count of 0 and `empty` as true.
    for (const { entries, monitoring } of [...dirs.values()].filter(isSettledListing)) {
      for (const operation of monitoring)
        operation.ready({ entryCount: entries.length, empty: !entries.length });
    }
  }, [dirs, isRootReady]);
  // Unlike the effect above, this also takes in loads that haven't settled.
  return useMemo(() => [...dirs.values()].flatMap(({ monitoring }) => monitoring), [dirs]);
}
