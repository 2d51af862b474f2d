import { useEffect, useMemo, useRef } from 'react';

/** A single timer for a component. Starting it again replaces the pending one, and unmounting cancels it. */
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
