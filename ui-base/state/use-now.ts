import { useEffect, useState } from 'react';

/** Returns the current time, renewed every minute or at the given interval. With null it stands still. */
export function useNow(intervalMs: number | null = 60_000): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (intervalMs === null) return;
    const renew = () => setNow(Date.now());
    renew();
    const timer = setInterval(renew, intervalMs);
    return () => clearInterval(timer);
  }, [intervalMs]);
  return now;
}
