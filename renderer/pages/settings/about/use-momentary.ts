import { useEffect, useState } from 'react';

/** A value that is gone after a while. The same one again doesn't begin its time anew. */
export function useMomentary<T>(durationMs: number) {
  const [value, setValue] = useState<T>();
  useEffect(() => {
    if (value === undefined) return;
    const timer = setTimeout(() => setValue(undefined), durationMs);
    return () => clearTimeout(timer);
  }, [value, durationMs]);
  return [value, setValue] as const;
}
