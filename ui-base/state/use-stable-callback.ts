import { useCallback, useInsertionEffect, useRef } from 'react';

/** Returns a function of constant identity that calls the latest `callback`. Don't call it while rendering. */
export function useStableCallback<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(callback);
  // Insertion effects run first, so the effects of children already see the new callback.
  useInsertionEffect(() => {
    latest.current = callback;
  });
  return useCallback((...args) => latest.current(...args), []);
}
