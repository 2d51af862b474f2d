import { type RefObject, useEffect } from 'react';
import { type DiagramView, zoomedBy } from './diagram-view';

const WHEEL_STEP = 0.1;
/** A hand that turns the wheel also nudges the mouse. Such movements don't count as pointing. */
const SCROLL_PAUSE_MS = 400;

/**
 * Zooms by wheel once the user has pointed at the diagram, or holds Ctrl. A diagram that only scrolls under a
 * resting pointer leaves the wheel alone, so that it doesn't trap a reader who is scrolling past it.
 */
export function useWheelZoom(
  areaRef: RefObject<HTMLElement | null>,
  enabled: boolean,
  onViewChange: (change: (view: DiagramView) => DiagramView) => void,
): void {
  useEffect(() => {
    const area = areaRef.current;
    if (!enabled || !area) return;
    let isPointedAt = false;
    let scrolledAt = Number.NEGATIVE_INFINITY;

    const onWheel = (event: WheelEvent) => {
      if (!event.deltaY) return;
      if (!isPointedAt && !event.ctrlKey) {
        scrolledAt = event.timeStamp;
        return;
      }
      event.preventDefault();
      onViewChange((view) => zoomedBy(view, -Math.sign(event.deltaY) * WHEEL_STEP));
    };
    const onPointerMove = ({ timeStamp }: PointerEvent) => {
      isPointedAt ||= timeStamp - scrolledAt > SCROLL_PAUSE_MS;
    };
    const onPointerLeave = () => {
      isPointedAt = false;
    };

    const listeners = new AbortController();
    const { signal } = listeners;
    // React's wheel listeners are passive and can't keep the page from scrolling.
    area.addEventListener('wheel', onWheel, { passive: false, signal });
    area.addEventListener('pointermove', onPointerMove, { signal });
    area.addEventListener('pointerleave', onPointerLeave, { signal });
    return () => listeners.abort();
  }, [areaRef, enabled, onViewChange]);
}
