import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { findLine, lineOfAnchor } from './line-anchor';

interface AnchorScrollOptions {
  /** The id of an element, or a line. */
  anchor: string | undefined;
  /** The text that is shown. */
  source: string | undefined;
  /** The place was found, or is no longer wanted. */
  onSettled(): void;
}

const CURRENT_LAYER = '.kx-file-preview__body [data-kx-preview-layer="current"]';
const HIDDEN = '[aria-hidden="true"], .kx-file-preview__layer--hidden';

/** Scrolls to the anchor as soon as the preview has rendered it, which may be with the rest of a long file. */
export function useAnchorScroll(
  containerRef: RefObject<HTMLElement | null>,
  { anchor, source, onSettled }: AnchorScrollOptions,
): void {
  const announce = useEffectEvent(onSettled);
  const find = useEffectEvent((layer: Element, wanted: string) => {
    const line = lineOfAnchor(wanted);
    if (line !== undefined) return findLine(layer, line, source);
    const id = decodeUriSegment(wanted);
    return [...layer.querySelectorAll('[id]')].find(
      (element) => element.id === id || element.id === `user-content-${id}`,
    );
  });
  useEffect(() => {
    const container = containerRef.current;
    if (!anchor || !container) return;
    const search = () => {
      const layer = container.querySelector(CURRENT_LAYER);
      const target = layer && find(layer, anchor);
      if (!target || target.closest(HIDDEN)) return;
      const isLine = lineOfAnchor(anchor) !== undefined;
      target.scrollIntoView({ block: isLine ? 'center' : 'start' });
      // A group of rows draws them only now.
      if (target.matches('[data-first-line]')) return;
      observer.disconnect();
      announce();
    };
    const observer = new MutationObserver(search);
    observer.observe(container, { subtree: true, childList: true, attributes: true });
    // Whoever scrolls meanwhile has found another place to read.
    const ended = new AbortController();
    container.addEventListener('wheel', announce, { passive: true, signal: ended.signal });
    search();
    return () => {
      observer.disconnect();
      ended.abort();
    };
  }, [containerRef, anchor]);
}
