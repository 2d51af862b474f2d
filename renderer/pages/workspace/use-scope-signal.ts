import { useLayoutEffect, useMemo, useRef } from 'react';

/** Returns a signal that aborts when the scope changes, but not when the caller unmounts. */
export function useScopeSignal(scopeKey: string): AbortSignal {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each scope has its own controller
  const controller = useMemo(() => new AbortController(), [scopeKey]);
  const previous = useRef(controller);
  useLayoutEffect(() => {
    if (previous.current !== controller) previous.current.abort();
    previous.current = controller;
  }, [controller]);
  return controller.signal;
}
