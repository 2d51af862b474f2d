import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * The input loses the focus while a command disables it. Call the returned function on submit: the input then
 * takes the focus back afterwards, unless the user has moved on.
 */
export function useFocusReturn(inputRef: RefObject<HTMLElement | null>, busy: boolean): () => void {
  const isExpected = useRef(false);
  useLayoutEffect(() => {
    if (!busy) {
      if (isExpected.current && document.activeElement === document.body)
        inputRef.current?.focus({ preventScroll: true });
      isExpected.current = false;
      return;
    }
    const forget = () => {
      isExpected.current = false;
    };
    document.addEventListener('pointerdown', forget, true);
    return () => document.removeEventListener('pointerdown', forget, true);
  }, [busy, inputRef]);
  return () => {
    isExpected.current = true;
  };
}
