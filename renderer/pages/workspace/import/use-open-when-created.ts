import { useRef } from 'react';
import { useScopeSignal } from '../use-scope-signal';
import { waitUntilCreated } from './flow/wait-until-created';

/**
 * Returns a function that opens an imported resource once the server has created it. The wait ends with the
 * next import, and when `placeKey` changes, so a slow import doesn't pull the user away from another place.
 */
export function useOpenWhenCreated(placeKey: string, open: (uri: string) => void) {
  const placeSignal = useScopeSignal(placeKey);
  const waiting = useRef<AbortController>(undefined);
  return async (uri: string): Promise<void> => {
    waiting.current?.abort();
    waiting.current = new AbortController();
    if (await waitUntilCreated(uri, AbortSignal.any([placeSignal, waiting.current.signal]))) open(uri);
  };
}
