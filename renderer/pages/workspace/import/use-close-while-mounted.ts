import { useMounted } from '@ui-base/state/use-mounted';
import { useStableCallback } from '@ui-base/state/use-stable-callback';

/** Returns `onClose`, disarmed after unmount: by then the pending action may be another one. */
export function useCloseWhileMounted(onClose: () => void): () => void {
  const isMounted = useMounted();
  return useStableCallback(() => {
    if (isMounted.current) onClose();
  });
}
