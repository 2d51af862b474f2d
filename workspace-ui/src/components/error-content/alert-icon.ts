/*
 * Provides a small round alert sign that takes its stroke colour from the surrounding text.
 */
import { drawing } from '@ui-base/icons/drawing';

export const AlertIcon = drawing(
  { width: '12', height: '12', viewBox: '0 0 12 12', 'aria-hidden': true },
  '<path d="M6 11A5 5 0 1 0 6 1a5 5 0 0 0 0 10zM6 3.6v2.8M6 8.4v.01" stroke="currentColor" stroke-width="1.1" stroke-linecap="round"/>',
);
