import { useEffect, useLayoutEffect, useRef } from 'react';

/** Keeps the same part of a document in view when its displayed width changes with the zoom. */
export function useKeepPlace(viewport: HTMLElement | null, contentWidth: number): void {
  // Shares of the scrollable size: of the viewport's top edge, and of its horizontal centre.
  const place = useRef({ top: 0, centre: 0.5 });

  useEffect(() => {
    if (!viewport) return;
    const remember = () => {
      const { scrollTop, scrollHeight, scrollLeft, scrollWidth, clientWidth } = viewport;
      place.current = { top: scrollTop / scrollHeight, centre: (scrollLeft + clientWidth / 2) / scrollWidth };
    };
    viewport.addEventListener('scroll', remember);
    return () => viewport.removeEventListener('scroll', remember);
  }, [viewport]);

  useLayoutEffect(() => {
    if (!viewport || contentWidth === 0) return;
    const { top, centre } = place.current;
    viewport.scrollTo(centre * viewport.scrollWidth - viewport.clientWidth / 2, top * viewport.scrollHeight);
  }, [viewport, contentWidth]);
}
