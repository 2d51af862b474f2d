import { useLayoutEffect, useRef } from 'react';

/** A field that is disabled while its form waits loses the focus, and gets it back for the next try. */
export function useKeptFocus(isWaiting: boolean): void {
  const focused = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    if (isWaiting) focused.current = activeElement;
    else if (activeElement === body && focused.current instanceof HTMLElement) focused.current.focus();
  }, [isWaiting]);
}
