import { useEffect, useState } from 'react';

/** State that clears itself after a delay. Setting the same value again doesn't restart the timer. */
export function useMomentary<T>(durationMs: number) {
  const [value, setValue] = useState<T>();
  useEffect(() => {
    if (value === undefined) return;
    const timer = setTimeout(() => setValue(undefined), durationMs);
    return () => clearTimeout(timer);
  }, [value, durationMs]);
  return [value, setValue] as const;
}
