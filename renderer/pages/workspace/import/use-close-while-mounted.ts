import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useRef } from 'react';

/** Returns `onClose`, disarmed after unmount: by then the pending action may be another one. */
export function useCloseWhileMounted(onClose: () => void): () => void {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return useStableCallback(() => {
    if (isMounted.current) onClose();
  });
}
