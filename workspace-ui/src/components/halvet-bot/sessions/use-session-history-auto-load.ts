import { thrownMessage } from '@shared/thrown-values';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { SessionHeaderModel } from './session-header-model';

/** One opening of the history, for one list and one current session. */
interface LoadingPass {
  /** The ids that were listed when a page was last requested in search of the current session. */
  seenIds?: ReadonlySet<string>;
  request?: AbortController;
}

/** Loads further pages until the current session is listed. A page without new sessions, or an error, ends that. */
export function useSessionHistoryAutoLoad(open: boolean, sessions: SessionHeaderModel) {
  const { scopeKey, currentId, items, isLoading, onLoadMoreWithSignal, onLoadMore } = sessions;
  // biome-ignore lint/correctness/useExhaustiveDependencies: these three are the identity of a pass
  const pass = useMemo((): LoadingPass => ({}), [open, scopeKey, currentId]);
  useEffect(() => () => pass.request?.abort(), [pass]);
  const [state, setState] = useState<{ pass?: LoadingPass; loading?: boolean; error?: string }>({});
  const { loading = false, error } = state.pass === pass ? state : {};

  const canLoad = Boolean(sessions.hasMore && (onLoadMoreWithSignal || onLoadMore));
  const isSearching = open && canLoad && Boolean(currentId) && !items.some(({ id }) => id === currentId);

  async function loadMore(): Promise<void> {
    if (!open || !canLoad || isLoading || (pass.request && !pass.request.signal.aborted)) return;
    const request = new AbortController();
    pass.request = request;
    // The pass may end in the same commit that started it.
    await Promise.resolve();
    if (request.signal.aborted) return;
    if (isSearching) pass.seenIds = new Set([...(pass.seenIds ?? []), ...items.map(({ id }) => id)]);
    setState({ pass, loading: true });
    let failure: string | undefined;
    try {
      await (onLoadMoreWithSignal ? onLoadMoreWithSignal(request.signal) : onLoadMore?.());
    } catch (cause) {
      failure = thrownMessage(cause);
    }
    if (request.signal.aborted) return;
    pass.request = undefined;
    setState({ pass, error: failure });
  }

  const continueSearch = useEffectEvent(() => {
    const { seenIds } = pass;
    const isBlocked = loading || error !== undefined || Boolean(sessions.error);
    if (isSearching && !isBlocked && (!seenIds || items.some(({ id }) => !seenIds.has(id)))) void loadMore();
  });
  useEffect(() => continueSearch());

  return { canLoad, loading, error, loadMore };
}
