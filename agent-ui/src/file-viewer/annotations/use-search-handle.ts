/*
 * Keeps the index of the current hit and offers the search commands through `registerHandle`. The
 * query and the hits belong to the caller: a command passes the text to `setQuery`, the caller
 * searches and hands in a new `total`, and the resulting state goes out through
 * `onViewerStateChange`.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useMemo, useState } from 'react';
import type { SearchState, ViewerHandle } from '../viewer-handle';
import type { ViewerProps } from '../viewer-props';

export type SearchCallbacks = Pick<ViewerProps, 'onViewerStateChange' | 'registerHandle'>;

interface SearchHandleOptions extends SearchCallbacks {
  query: string;
  setQuery(query: string): void;
  total: number;
  partial: boolean;
  /** Reported together with the search state. */
  viewMode?: string;
  /** Registered together with the search. Must be memoised. */
  handle?: ViewerHandle;
}

/** Connects a viewer's search to the search panel. Returns the index of the current hit. */
export function useSearchHandle({
  query,
  setQuery,
  total,
  partial,
  viewMode,
  handle,
  onViewerStateChange,
  registerHandle,
}: SearchHandleOptions): number {
  const [storedIndex, setIndex] = useState(0);
  // The total can shrink below the stored index. With 4 stored and 3 hits left, the first hit
  // becomes the current one.
  const index = storedIndex < total ? storedIndex : 0;
  // `current` counts from 1, and 0 means no hits. The state is memoised because the effect below
  // reports each new object.
  const state = useMemo<SearchState>(
    () => ({ status: query ? 'ready' : 'idle', current: total > 0 ? index + 1 : 0, total, partial }),
    [query, index, total, partial],
  );
  useEffect(
    () => onViewerStateChange(viewMode ? { search: state, viewMode } : { search: state }),
    [onViewerStateChange, state, viewMode],
  );

  const getState = useStableCallback(() => state);
  // Adding `total` avoids a negative remainder: back from index 0 of 3 gives (0 - 1 + 3) % 3 = 2,
  // the last hit.
  const move = useStableCallback((step: number) => setIndex(total > 0 ? (index + step + total) % total : 0));
  const search = useStableCallback((text: string) => {
    setQuery(text);
    setIndex(0);
  });
  // The cleanup registers null before each new registration, so a `handle` that changed on every
  // render would keep withdrawing the search.
  useEffect(() => {
    registerHandle({
      ...handle,
      search: { query: search, clear: () => search(''), next: () => move(1), prev: () => move(-1), getState },
    });
    return () => registerHandle(null);
  }, [registerHandle, handle, search, move, getState]);

  return index;
}
