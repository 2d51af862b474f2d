import { type RefObject, useLayoutEffect, useState } from 'react';

const ARROW_X = '--kx-ui-path-copy-arrow-x';
// Keeps the arrow off the rounded corners.
const ARROW_MARGIN = 12;

/** Keeps a bubble's arrow under its anchor. Attach the returned ref to the bubble's text. */
export function useArrowTracking(anchor: RefObject<HTMLElement | null>): (text: HTMLElement | null) => void {
  const [text, setText] = useState<HTMLElement | null>(null);

  useLayoutEffect(() => {
    const surface = text?.closest<HTMLElement>('.kx-popover');
    if (!surface || !anchor.current) return;
    const element = anchor.current;
    const point = () => {
      const edges = element.getBoundingClientRect();
      const bubble = surface.getBoundingClientRect();
      const center = (edges.left + edges.right) / 2 - bubble.left;
      const x = `${Math.max(ARROW_MARGIN, Math.min(center, bubble.width - ARROW_MARGIN))}px`;
      if (surface.style.getPropertyValue(ARROW_X) !== x) surface.style.setProperty(ARROW_X, x);
    };
    // The surface is positioned through its `style` attribute.
    const moves = new MutationObserver(point);
    moves.observe(surface, { attributeFilter: ['style'] });
    const sizes = new ResizeObserver(point);
    sizes.observe(surface);
    sizes.observe(element);
    return () => {
      moves.disconnect();
      sizes.disconnect();
      surface.style.removeProperty(ARROW_X);
    };
  }, [text, anchor]);

  return setText;
}
