import { type RefObject, useLayoutEffect, useState } from 'react';

/**
 * Whether the browser has ever rendered an element that has `content-visibility: auto`, which it starts shortly
 * before the element scrolls into view.
 */
export function useHasBeenNear(elementRef: RefObject<HTMLElement | null>): boolean {
  const [hasBeenNear, setNear] = useState(false);
  // Before the first frame, whose event would otherwise be missed by an element that starts in view.
  useLayoutEffect(() => {
    const element = elementRef.current;
    const onChange = (event: Event) => {
      if (!(event as ContentVisibilityAutoStateChangeEvent).skipped) setNear(true);
    };
    element?.addEventListener('contentvisibilityautostatechange', onChange);
    return () => element?.removeEventListener('contentvisibilityautostatechange', onChange);
  }, [elementRef]);
  return hasBeenNear;
}
