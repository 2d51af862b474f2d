import type { ScrollActivity } from '../scroll-types';

const NAVIGATION_KEYS = [
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'ArrowUp',
  'End',
  'Home',
  'PageDown',
  'PageUp',
  ' ',
];

/** Calls `onInput` for every event with which the user may be scrolling, until `signal` aborts. */
export function listenForScrollInput(
  scroller: HTMLElement,
  signal: AbortSignal,
  onInput: (event: Event) => void,
): void {
  const listener = (event: Event) => {
    if (!(event instanceof KeyboardEvent) || isNavigationKey(event)) onInput(event);
  };
  for (const type of ['wheel', 'touchstart', 'pointerdown', 'keydown']) {
    scroller.addEventListener(type, listener, { passive: true, signal });
  }
}

export function wheelDirection(event: Event): ScrollActivity['direction'] {
  if (!(event instanceof WheelEvent) || event.ctrlKey || !event.deltaY) return null;
  return event.deltaY > 0 ? 'toward-end' : 'toward-start';
}

function isNavigationKey({
  key,
  defaultPrevented,
  altKey,
  ctrlKey,
  metaKey,
  target,
}: KeyboardEvent): boolean {
  const isEditable =
    target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'));
  return NAVIGATION_KEYS.includes(key) && !(defaultPrevented || altKey || ctrlKey || metaKey || isEditable);
}
