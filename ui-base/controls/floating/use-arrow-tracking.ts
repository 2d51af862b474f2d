import { type RefObject, useLayoutEffect, useState } from 'react';

// Keeps the arrow off the rounded corners.
const ARROW_MARGIN = 12;

/**
 * Keeps a bubble's arrow pointing at its anchor, by writing the arrow's offset along `axis` into the bubble's CSS
 * `variable`. Attach the returned ref to the bubble's text.
 */
export function useArrowTracking(
  anchor: RefObject<HTMLElement | null>,
  axis: 'x' | 'y',
  variable: string,
): (text: HTMLElement | null) => void {
  const [text, setText] = useState<HTMLElement | null>(null);

  useLayoutEffect(() => {
    const surface = text?.closest<HTMLElement>('.kx-popover');
    if (!surface || !anchor.current) return;
    const element = anchor.current;
    const point = () => {
      const edges = element.getBoundingClientRect();
      const bubble = surface.getBoundingClientRect();
      const size = axis === 'x' ? 'width' : 'height';
      const center = edges[axis] + edges[size] / 2 - bubble[axis];
      const offset = `${Math.max(ARROW_MARGIN, Math.min(center, bubble[size] - ARROW_MARGIN))}px`;
      if (surface.style.getPropertyValue(variable) !== offset) surface.style.setProperty(variable, offset);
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
      surface.style.removeProperty(variable);
    };
  }, [text, anchor, axis, variable]);

  return setText;
}
