import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useRef, useState } from 'react';
import type { FileBrowserProps } from './file-browser-props';

/** Holds the current URI, or takes it from the host, and tells the host's echo from a navigation of its own. */
export function useCurrentUri({ uri, defaultUri, onUriChange }: FileBrowserProps) {
  const [ownUri, setOwnUri] = useState(defaultUri ?? null);
  const reported = useRef<string>(undefined);
  return {
    currentUri: (uri === undefined ? ownUri : uri) || null,
    changeUri: useStableCallback((next: string) => {
      reported.current = next === uri ? undefined : next;
      setOwnUri(next);
      onUriChange?.(next);
    }),
    /** Returns true, once, for the URI that the browser has reported last. */
    takeEcho: useStableCallback((given: string | null | undefined) => {
      const isEcho = given !== undefined && given === reported.current;
      reported.current = undefined;
      return isEcho;
    }),
  };
}
