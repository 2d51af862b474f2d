/*
 * Runs a debounced search and keeps its outcome together with the directories the user has
 * collapsed. Each change of input makes a new search object; the effect's cleanup cancels the
 * previous timer and aborts its request, and the outcome is tagged with the object it answers. A
 * failure is stored as an outcome without rows, so it ends the loading like a success.
 */
import { toError } from '@shared/thrown-values';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import type { EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { GlobResult } from '@workspace-ui/server/search';
import { useEffect, useMemo, useState } from 'react';
import { searchContextFiles } from './search-context-files';
import { buildSearchTreeRows, visibleSearchRows } from './search-tree-rows';

interface Outcome {
  search: object;
  rows: EntryRow[];
  hasMore: boolean;
  collapsed: string[];
  error?: string;
}

const DEBOUNCE_MS = 300;

/** Searches by name after a pause in typing. Nothing runs while `searchKey` is empty. */
export function useReferenceSearch(
  client: KxClient,
  options: RequestOptions,
  searchKey: string,
  searchSkills: boolean,
) {
  const [attempt, setAttempt] = useState(0);
  // The attempt number serves to change the object's identity, which makes a retry run the same
  // search again.
  const search = useMemo(
    () => ({ client, options, searchKey, searchSkills, attempt }),
    [client, options, searchKey, searchSkills, attempt],
  );
  const [outcome, setOutcome] = useState<Outcome>();

  useEffect(() => {
    if (!search.searchKey) return;
    const controller = new AbortController();
    const request = withSignal(search.options, controller.signal);
    const finish = ({ matches, hasMore }: GlobResult, error?: string) => {
      const rows = buildSearchTreeRows(matches);
      if (!request.signal.aborted) setOutcome({ search, rows, hasMore, collapsed: [], error });
    };
    const timer = setTimeout(() => {
      searchContextFiles(search.client, search.searchKey, search.searchSkills, request).then(
        (result) => finish(result),
        (error) => finish({ matches: [], hasMore: false }, toError(error).message),
      );
    }, DEBOUNCE_MS);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [search]);

  // An outcome of another search counts as none, so old rows vanish and isLoading is true from the
  // first render after a change, through the typing pause as well.
  const current = outcome?.search === search ? outcome : undefined;
  return {
    rows: useMemo(() => (current ? visibleSearchRows(current.rows, current.collapsed) : []), [current]),
    isLoading: !current,
    hasMore: current?.hasMore,
    error: current?.error,
    retry: () => setAttempt(attempt + 1),
    toggle(uri: string) {
      if (!current) return;
      // With a collapsed, toggling a leaves the list empty, while toggling b gives a and b.
      const others = current.collapsed.filter((other) => other !== uri);
      setOutcome({
        ...current,
        collapsed: others.length < current.collapsed.length ? others : [...others, uri],
      });
    },
  };
}
