import { useLayoutEffect, useMemo } from 'react';

/**
 * Returns a getter for a signal that aborts when `identity` changes or the component unmounts. A getter from
 * an earlier identity keeps returning its aborted signal, so stale callbacks can tell that they are stale.
 */
export function useLifetime(identity: string): () => AbortSignal {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each identity has its own controller
  const lifetime = useMemo(createLifetime, [identity]);
  useLayoutEffect(() => lifetime.begin(), [lifetime]);
  return lifetime.signal;
}

function createLifetime() {
  let controller = new AbortController();
  return {
    signal: () => controller.signal,
    begin() {
      // React may run an effect again after its clean-up.
      if (controller.signal.aborted) controller = new AbortController();
      return () => controller.abort();
    },
  };
}
