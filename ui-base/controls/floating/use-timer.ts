import { useEffect, useMemo, useRef } from 'react';

/** One timer for a component: a new start replaces the one before, and leaving the page ends it. */
export function useTimer() {
  const id = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(id.current), []);
  return useMemo(() => {
    const stop = () => clearTimeout(id.current);
    const start = (run: () => void, ms: number) => {
      stop();
      id.current = setTimeout(run, ms);
    };
    return { start, stop };
  }, []);
}
