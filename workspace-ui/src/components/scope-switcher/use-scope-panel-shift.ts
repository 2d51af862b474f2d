/*
 * Measures an open panel and writes the sideways shift that brings it into the window to a CSS
 * variable on it, again after each resize or scroll that could move it.
 */
import { useLayoutEffect } from 'react';

const SHIFT = '--kx-ui-scope-switcher-panel-shift';
const MARGIN = 8;

/** Keeps an open panel inside the window by setting a CSS variable for its shift. */
export function useScopePanelShift(panel: HTMLElement | null): void {
  // A layout effect runs before the browser paints, so the panel is not seen in its unshifted
  // place first.
  useLayoutEffect(() => {
    if (!panel) return;
    const place = () => shiftIntoView(panel);
    const sizes = new ResizeObserver(place);
    const row = panel.closest('.kx-scope-switcher');
    // A level that changes width can move its neighbours' panels without resizing them, so the
    // levels are observed too.
    const levels = row?.querySelectorAll('.kx-scope-switcher__level') ?? [];
    for (const element of [panel, panel.parentElement, row, ...levels]) if (element) sizes.observe(element);
    window.addEventListener('resize', place);
    // Scroll events of inner containers do not bubble; capturing them on the document catches
    // those as well.
    document.addEventListener('scroll', place, true);
    place();
    return () => {
      document.removeEventListener('scroll', place, true);
      window.removeEventListener('resize', place);
      sizes.disconnect();
      panel.style.removeProperty(SHIFT);
    };
  }, [panel]);
}

function shiftIntoView(panel: HTMLElement): void {
  // The old shift must go before measuring, or it would count as part of the natural position.
  panel.style.removeProperty(SHIFT);
  const { left, width } = panel.getBoundingClientRect();
  // A zero width means that there is no layout to measure, and would make the scale zero. A fixed
  // panel gets no shift.
  if (!width || getComputedStyle(panel).position === 'fixed') return;
  // With a window of 1000 and a panel of 300 at 800, this gives min(800, 692) = 692, a shift of
  // -108 at scale 1. If the panel is wider than the window, the left margin wins.
  const wanted = Math.max(MARGIN, Math.min(left, innerWidth - width - MARGIN));
  // In a scaled page, CSS pixels differ from viewport pixels.
  const scale = width / panel.offsetWidth;
  panel.style.setProperty(SHIFT, `${(wanted - left) / scale}px`);
}
