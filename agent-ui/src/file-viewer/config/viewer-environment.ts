import { useMemo, useSyncExternalStore } from 'react';

export interface ViewerEnvironment {
  isMobile: boolean;
  /** In gigabytes, where the platform reports it. */
  deviceMemory?: number;
}

const MOBILE_QUERY = '(max-width: 560px), (pointer: coarse)';

/** Returns the same record until the environment really changes, because a new one restarts the preview. */
export function useViewerEnvironment(): ViewerEnvironment {
  const isMobile = useSyncExternalStore(subscribe, () => matchMedia(MOBILE_QUERY).matches);
  return useMemo(() => {
    const { deviceMemory } = navigator as { deviceMemory?: number };
    return Number.isFinite(deviceMemory) ? { isMobile, deviceMemory } : { isMobile };
  }, [isMobile]);
}

function subscribe(listener: () => void): () => void {
  const query = matchMedia(MOBILE_QUERY);
  query.addEventListener('change', listener);
  return () => query.removeEventListener('change', listener);
}
