import { useEffect, useEffectEvent } from 'react';
import { startWindowActivityPoller } from './window-activity-poller';

/** Keeps what a page shows fresh while the page is on show and the window in use. */
export function useWindowActivityPoll(active: boolean, refresh: () => unknown): void {
  const poll = useEffectEvent(refresh);
  useEffect(() => {
    if (active) return startWindowActivityPoller(() => void poll());
  }, [active]);
}
