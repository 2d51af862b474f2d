import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import { type RefObject, useEffect, useEffectEvent } from 'react';

const CURRENT_IDS = '.kx-file-preview__body [data-kx-preview-layer="current"] [id]';
const HIDDEN = '[aria-hidden="true"], .kx-file-preview__layer--hidden';

/** Scrolls to the anchor's element as soon as the preview has rendered it. */
export function useAnchorScroll(
  containerRef: RefObject<HTMLElement | null>,
  anchor: string | undefined,
  onFound: () => void,
): void {
  const announce = useEffectEvent(onFound);
  useEffect(() => {
    const container = containerRef.current;
    if (!anchor || !container) return;
    const id = decodeUriSegment(anchor);
    const search = () => {
      const target = [...container.querySelectorAll(CURRENT_IDS)].find(
        (element) => (element.id === id || element.id === `user-content-${id}`) && !element.closest(HIDDEN),
      );
      if (!target) return;
      observer.disconnect();
      target.scrollIntoView({ block: 'start' });
      announce();
    };
    const observer = new MutationObserver(search);
    observer.observe(container, { subtree: true, childList: true, attributes: true });
    search();
    return () => observer.disconnect();
  }, [containerRef, anchor]);
}
