/*
 * Draws a 12-unit cross that takes the surrounding text colour.
 */
import { drawing } from '@ui-base/icons/drawing';

export const RemoveIcon = drawing(
  { width: '12', height: '12', viewBox: '0 0 12 12' },
  '<path d="M3 3l6 6M9 3L3 9" stroke="currentColor" stroke-width="1.2" stroke-linecap="round"/>',
);
