/*
 * Reads the scroll position along one axis and turns it into two flags, one per edge. The
 * measuring function is separate, so that callers can also use exact offsets outside React state.
 */
import { type RefObject, useEffect, useState } from 'react';

export type ScrollDirection = 'horizontal' | 'vertical';

/** Layout leaves fractions of a pixel, which don't count as hidden content. */
const TOLERANCE = 1;

export function measureScroll(viewport: HTMLElement, direction: ScrollDirection) {
  const [offset, visible, content] =
    direction === 'horizontal'
      ? [viewport.scrollLeft, viewport.clientWidth, viewport.scrollWidth]
      : [viewport.scrollTop, viewport.clientHeight, viewport.scrollHeight];
  // `maxOffset` is the largest possible scroll offset: 800 pixels of content in a view of 500 give
  // 300, and content that fits gives 0.
  return { offset, visible, maxOffset: Math.max(content - visible, 0) };
}

/** Returns at which edges of the viewport more content is hidden. */
export function useScrollAreaState(viewportRef: RefObject<HTMLElement | null>, direction: ScrollDirection) {
  const [canScrollBackward, setBackward] = useState(false);
  const [canScrollForward, setForward] = useState(false);

  useEffect(() => {
    const viewport = viewportRef.current!;
    const update = () => {
      const { offset, maxOffset } = measureScroll(viewport, direction);
      setBackward(offset > TOLERANCE);
      // With a `maxOffset` of 300, an offset of 299.4 already counts as the end.
      setForward(offset < maxOffset - TOLERANCE);
    };
    // The observer also reports once when observation starts, which sets the initial flags.
    const observer = new ResizeObserver(update);
    // Growing content changes the scroll size but not the viewport's own size, so the children are
    // observed as well.
    for (const element of [viewport, ...viewport.children]) observer.observe(element);
    viewport.addEventListener('scroll', update, { passive: true });
    return () => {
      observer.disconnect();
      viewport.removeEventListener('scroll', update);
    };
  }, [viewportRef, direction]);

  return { canScrollBackward, canScrollForward };
}
