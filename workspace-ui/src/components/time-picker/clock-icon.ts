/*
 * Draws a small clock in the current text colour, hidden from assistive technology.
 */
import { drawing } from '@ui-base/icons/drawing';

export const ClockIcon = drawing(
  { width: '14', height: '14', viewBox: '0 0 14 14', 'aria-hidden': true },
  '<path d="M7 12.25a5.25 5.25 0 1 0 0-10.5 5.25 5.25 0 0 0 0 10.5zM7 4v3.2l2.1 1.2" stroke="currentColor" stroke-width="1.2" stroke-linecap="round" stroke-linejoin="round"/>',
);
