/*
 * Ties the palette's element to its anchor while the component is mounted. The caller must put the
 * returned ref on the popover element, which the effect then places and shows, and places again
 * when the anchor or window changes size or something scrolls. `place` hands the results of
 * `assistPlacement` to the stylesheet as data attributes and style properties.
 */
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useOutside } from '@ui-base/controls/floating/use-outside';
import { type RefObject, useEffect, useRef } from 'react';
import { assistPlacement } from './assist-placement';

/** Shows the palette in the top layer by its anchor, and dismisses it on Escape, or a press or focus outside. */
export function useAssistPopover(anchorRef: RefObject<HTMLElement | null>, onDismiss: () => void) {
  const ref = useRef<HTMLDivElement>(null);
  useOutside(true, [anchorRef, ref], onDismiss);
  useEscapeLayer(true, ({ target }) => {
    const isInside = [anchorRef, ref].some(({ current }) => current?.contains(target as Node));
    // A key from outside both elements dismisses nothing.
    if (!isInside) return false;
    // Focus first, because focusing the input undoes a dismissal.
    anchorRef.current?.querySelector('textarea')?.focus({ preventScroll: true });
    onDismiss();
    return true;
  });

  useEffect(() => {
    const popover = ref.current;
    const anchor = anchorRef.current;
    if (!popover || !anchor) return;
    const update = () => place(popover, anchor);
    const observer = new ResizeObserver(update);
    // Placing comes before showing, so that the popover doesn't appear in a stale position first.
    update();
    popover.showPopover?.();
    observer.observe(anchor);
    window.addEventListener('resize', update);
    // Scroll events of inner elements don't bubble, so they are caught in the capture phase. The
    // removal must pass `true` as well, or the listener would stay.
    window.addEventListener('scroll', update, true);
    return () => {
      observer.disconnect();
      window.removeEventListener('resize', update);
      window.removeEventListener('scroll', update, true);
    };
  }, [anchorRef]);
  return ref;
}

function place({ style, dataset }: HTMLElement, anchor: HTMLElement): void {
  const viewport = { width: window.innerWidth, height: window.innerHeight };
  const { side, placement, height, detailWidth, ...box } = assistPlacement(
    anchor.getBoundingClientRect(),
    viewport,
  );
  Object.assign(dataset, { side, placement });
  for (const [name, pixels] of Object.entries(box))
    style.setProperty(name, pixels === undefined ? 'auto' : `${pixels}px`);
  style.setProperty('--kx-ui-command-console-assist-height', `${height}px`);
  style.setProperty('--kx-ui-command-console-assist-detail-width', `${detailWidth}px`);
}
