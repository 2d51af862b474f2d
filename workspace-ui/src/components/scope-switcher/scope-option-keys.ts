/*
 * Finds the options in a panel that aren't disabled and moves the focus among them by key, in
 * document order.
 */
import type { KeyboardEvent } from 'react';

export const enabledOptions = (panel: Element): HTMLElement[] => [
  ...panel.querySelectorAll<HTMLElement>('[role="option"]:not([aria-disabled="true"])'),
];

/** Moves the focus through a panel's options. Attach it as a capture-phase handler. */
export function scopeOptionKeyNav(event: KeyboardEvent<HTMLElement>): void {
  const target = event.target as HTMLElement;
  const isInSearch = target.matches('input');
  if (event.defaultPrevented || !(isInSearch || target.matches('[role="option"]'))) return;

  const options = enabledOptions(event.currentTarget);
  const index = options.indexOf(target);
  // A negative position counts from the end. With four options, up from the first gives -1, the
  // last one, and down from the last gives (3 + 1) % 4 = 0. In the search box, Home and End are
  // left to the text cursor.
  const next: Record<string, number> = isInSearch
    ? { ArrowDown: 0, ArrowUp: -1 }
    : { ArrowDown: (index + 1) % options.length, ArrowUp: index - 1, Home: 0, End: -1 };
  const position = next[event.key];
  if (position === undefined || !options.length) return;
  event.preventDefault();
  options.at(position)?.focus();
}
