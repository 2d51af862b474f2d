import { useEffect, useState } from 'react';

/** Returns the indices of the `[data-page]` elements that lie within `margin` of the scroller's visible part. */
export function useNearbyPages(
  scroller: Element | null,
  pageCount: number,
  margin: string,
): ReadonlySet<number> {
  const [nearby, setNearby] = useState<ReadonlySet<number>>(new Set());

  useEffect(() => {
    if (!scroller || pageCount === 0) return;
    const update = (entries: IntersectionObserverEntry[]) =>
      setNearby((previous) => {
        const next = new Set(previous);
        for (const { target, isIntersecting } of entries) {
          const index = Number(target.getAttribute('data-page')) - 1;
          if (isIntersecting) next.add(index);
          else next.delete(index);
        }
        return next;
      });
    const observer = new IntersectionObserver(update, { root: scroller, rootMargin: `${margin} 0px` });
    for (const page of scroller.querySelectorAll('[data-page]')) observer.observe(page);
    return () => observer.disconnect();
  }, [scroller, pageCount, margin]);

  return nearby;
}
