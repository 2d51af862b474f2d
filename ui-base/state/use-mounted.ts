import { type RefObject, useEffect, useRef } from 'react';

/** Returns a ref that tells work finishing late whether its component is still there. */
export function useMounted(): RefObject<boolean> {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return isMounted;
}
