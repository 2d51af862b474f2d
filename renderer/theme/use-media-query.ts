/*
 * Renders a component again when a media query starts or stops matching. The memo keeps
 * `subscribe` the same for a given query, since React subscribes anew whenever it receives a
 * different function.
 */
import { useMemo, useSyncExternalStore } from 'react';

export function useMediaQuery(query: string): boolean {
  const media = useMemo(() => {
    const list = matchMedia(query);
    const subscribe = (listener: () => void) => {
      list.addEventListener('change', listener);
      return () => list.removeEventListener('change', listener);
    };
    return { subscribe, matches: () => list.matches };
  }, [query]);
  return useSyncExternalStore(media.subscribe, media.matches);
}
