/*
 * Joins the directory tree, the search and the selection behind one object for a picker. The typed
 * text is turned into a search key, and that key decides whether rows, loading state, errors,
 * expansion and retry come from the search or from the tree. Typed text and an uncontrolled
 * selection are tied to the scope object, while the count of open pickers decides whether the tree
 * gets a client and the search gets a key.
 */
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { useDirectoryListingTree } from '@workspace-ui/components/directory-tree/use-directory-listing-tree';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { useCallback, useMemo, useState } from 'react';
import type { ContextReference } from '../context-reference';
import { directorySearchKeyword } from './search-context-files';
import { useReferenceSearch } from './use-reference-search';
import {
  type ControlledSelection,
  useReferenceSelection,
  useReplaceReferenceHandle,
} from './use-reference-selection';

export interface ContextReferenceOptions {
  enabled: boolean;
  requestOptions?: RequestOptions;
  scopeKey?: string;
  selection?: ControlledSelection;
  directoryClient?: KxClient;
  searchSkills?: boolean;
  /** Loads the tree before any picker reports itself open. */
  preloadDirectory?: boolean;
}

/** Feeds a picker with the server's tree or, while the user has typed something, with search results. */
export interface ContextReferences {
  rows: readonly TreeRow[];
  selected: readonly ContextReference[];
  query: string;
  isLoading: boolean;
  /** The search has found more than the rows hold. */
  hasMore?: boolean;
  error?: string;
  onChange(items: ContextReference[]): void;
  onOpenChange(open: boolean): void;
  onQueryChange(text: string): void;
  onExpand(uri: string): unknown;
  onLoadMore(uri: string): unknown;
  onRetry(uri?: string): unknown;
}

export function useContextReferences(input: ContextReferenceOptions) {
  const {
    enabled,
    scopeKey,
    selection,
    directoryClient,
    searchSkills = false,
    preloadDirectory = false,
  } = input;
  const defaultClient = useClientOrDefault();
  const client = directoryClient ?? defaultClient;
  const requestOptions = useRequestOptions(input.requestOptions);
  // Compared by identity: a new client, scope key, enabled flag or request options makes a new
  // object, which empties the typed text and an uncontrolled selection.
  const scope = useMemo(
    () => ({ client, scopeKey, enabled, requestOptions }),
    [client, scopeKey, enabled, requestOptions],
  );
  const { selected, onChange, clearReferences, prepareReferenceClear } = useReferenceSelection(
    scope,
    selection,
  );
  useReplaceReferenceHandle(selection?.replaceRef, onChange, enabled);

  // A count rather than a flag, so that with several pickers open, one closing doesn't stop the
  // loading for the others. It is held at zero, or a surplus close would cancel out the next open.
  const [openPickers, setOpenPickers] = useState(0);
  const onOpenChange = useCallback(
    (open: boolean) => setOpenPickers((count) => Math.max(0, count + (open ? 1 : -1))),
    [],
  );
  const isActive = enabled && (preloadDirectory || openPickers > 0);
  const tree = useDirectoryListingTree({
    client: isActive ? client : undefined,
    rootUri: ROOT_URI,
    cacheScopeKey: scopeKey,
    requestOptions,
  });

  const [typed, setTyped] = useState({ scope, text: '' });
  // Text typed in an earlier scope is ignored in the very render that brings the new one, with no
  // effect needed to reset it.
  const query = typed.scope === scope ? typed.text : '';
  const onQueryChange = useStableCallback((text: string) => setTyped({ scope, text }));
  const { searchKey } = directorySearchKeyword(query, searchSkills);
  const search = useReferenceSearch(client, requestOptions, isActive ? searchKey : '', searchSkills);

  // The picker names a row by its URI, but the tree wants the row itself. A URI that isn't listed
  // is ignored.
  const toggleInTree = (uri: string) => {
    const row = tree.rows.filter(isEntryRow).find((entry) => entry.uri === uri);
    return row && tree.toggleExpand(row);
  };
  // The key decides, not the raw query, so text that yields no key leaves the tree in place.
  const source = searchKey
    ? {
        rows: search.rows,
        isLoading: search.isLoading,
        hasMore: search.hasMore,
        error: search.error,
        onExpand: search.toggle,
        onRetry: search.retry,
      }
    : {
        rows: tree.rows,
        isLoading: !tree.isReady && tree.isInitializing,
        error: tree.error?.message,
        onExpand: toggleInTree,
        onRetry: (uri = ROOT_URI) => tree.retry(uri),
      };
  const references: ContextReferences = {
    ...source,
    selected,
    query,
    onChange,
    onOpenChange,
    onQueryChange,
    onLoadMore: tree.loadMore,
  };

  return {
    references: enabled ? references : undefined,
    clearReferences,
    prepareReferenceClear,
    expandDirectory: tree.openPath,
    refreshDirectory: tree.refresh,
  };
}
