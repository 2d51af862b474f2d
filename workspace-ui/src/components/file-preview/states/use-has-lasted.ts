import { useEffect, useState } from 'react';

/** Returns true once `active` has been true for `delayMs` without a break. */
export function useHasLasted(active: boolean, delayMs: number): boolean {
  const [hasLasted, setHasLasted] = useState(false);
  useEffect(() => {
    if (!active) return;
    const timer = setTimeout(() => setHasLasted(true), delayMs);
    return () => {
      clearTimeout(timer);
      setHasLasted(false);
    };
  }, [active, delayMs]);
  return active && hasLasted;
}
