import type { KeyboardEvent } from 'react';

const FOCUSABLE =
  'button, a[href], input:not([type="hidden"]), select, textarea, [tabindex], [contenteditable]:not([contenteditable="false"])';

/** Returns a container's tabbable elements in tab order. */
export function tabStops(container: Element): HTMLElement[] {
  const stops = [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(isTabStop);
  // Positive tab indexes come first. The sort is stable, so document order holds otherwise.
  const rank = (element: HTMLElement) => element.tabIndex || Number.POSITIVE_INFINITY;
  return stops.sort((a, b) => (rank(a) === rank(b) ? 0 : rank(a) - rank(b)));
}

function isTabStop(element: HTMLElement): boolean {
  return (
    element.tabIndex >= 0 &&
    !element.matches(':disabled') &&
    !element.closest('[hidden], [inert]') &&
    (element.checkVisibility?.({ visibilityProperty: true }) ?? true)
  );
}

/** Returns the end at which the key would leave the container, if it would. */
export function leavingEnd(event: KeyboardEvent, container: Element): 'start' | 'end' | undefined {
  if (event.key !== 'Tab') return undefined;
  const stops = tabStops(container);
  if (event.shiftKey) return event.target === stops[0] ? 'start' : undefined;
  return event.target === stops.at(-1) ? 'end' : undefined;
}
