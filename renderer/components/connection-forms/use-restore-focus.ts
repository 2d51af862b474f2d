import { useLayoutEffect, useRef } from 'react';

/** Restores the focus to a field that lost it by being disabled while its form was submitting. */
export function useRestoreFocus(isWaiting: boolean): void {
  const focused = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    if (isWaiting) focused.current = activeElement;
    else if (activeElement === body && focused.current instanceof HTMLElement) focused.current.focus();
  }, [isWaiting]);
}
