/*
 * Measures the anchor and the surface in a layout effect and keeps the computed place in state.
 * One `place` function serves the first measurement and the later triggers: a resize of either
 * element, a scroll, or a resize of the window. The cleanup undoes the setup in reverse order.
 */
import { type RefObject, useLayoutEffect, useState } from 'react';
import { syncColorVariables } from './color-variables';
import {
  type Alignment,
  computeFloatingPosition,
  type FloatingPosition,
  type Placement,
} from './floating-position';
import { raiseSurface } from './surface-order';

export interface AnchoredPosition extends FloatingPosition {
  anchorWidth: number;
}

/** Keeps an open surface beside its anchor, above what the anchor is in, and in the anchor's colours. */
export function useFloatingPosition(
  open: boolean,
  anchorRef: RefObject<Element | null>,
  surface: HTMLElement | null,
  placement: Placement,
  alignment: Alignment = 'center',
): AnchoredPosition {
  const [position, setPosition] = useState<AnchoredPosition>({ top: 0, left: 0, placement, anchorWidth: 0 });

  useLayoutEffect(() => {
    const anchor = anchorRef.current;
    // `surface` is a dependency by value, so its change from null to an element runs the effect. A
    // change of `anchorRef.current` alone doesn't.
    if (!open || !anchor || !surface) return;
    const place = () => {
      const edges = anchor.getBoundingClientRect();
      // Use the layout size, which the opening animation's transform doesn't affect.
      const size = { width: surface.offsetWidth, height: surface.offsetHeight };
      const next = {
        ...computeFloatingPosition(edges, size, placement, alignment),
        anchorWidth: edges.width,
      };
      // Returning the current object lets React skip the update when a scroll moved nothing.
      setPosition((current) => (isSame(current, next) ? current : next));
    };

    const lower = raiseSurface(anchor, surface);
    const stopColors = syncColorVariables(anchor, surface);
    const sizes = new ResizeObserver(place);
    sizes.observe(anchor);
    sizes.observe(surface);
    // Scroll events of inner containers don't bubble, so they have to be captured at the document.
    document.addEventListener('scroll', place, true);
    window.addEventListener('resize', place);
    place();
    return () => {
      window.removeEventListener('resize', place);
      document.removeEventListener('scroll', place, true);
      sizes.disconnect();
      stopColors();
      lower();
    };
  }, [open, anchorRef, surface, placement, alignment]);

  return position;
}

const isSame = (a: AnchoredPosition, b: AnchoredPosition): boolean =>
  a.top === b.top && a.left === b.left && a.placement === b.placement && a.anchorWidth === b.anchorWidth;
