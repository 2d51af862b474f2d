import { useEffect, useMemo } from 'react';

/** Check `active` after a send settles: it is false once `send` was replaced or the view unmounted. */
export function useSendOwner<Send>(send: Send): { readonly send: Send; readonly active: boolean } {
  const owner = useMemo(() => ({ send, active: true }), [send]);
  useEffect(() => {
    owner.active = true;
    return () => {
      owner.active = false;
    };
  }, [owner]);
  return owner;
}
