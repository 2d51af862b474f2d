/*
 * Line icons for the queue's rows, hidden from screen readers, so the button around each one must
 * carry a label.
 */
import { lineIcon } from '@ui-base/icons/line-art';

const HIDDEN = { 'aria-hidden': true };

export const GripIcon = lineIcon(14, 'M5 3v.5M9 3v.5M5 6.8v.5M9 6.8v.5M5 10.5v.5M9 10.5v.5', HIDDEN);
export const PaperClipIcon = lineIcon(
  14,
  'm11.5 6.5-4.4 4.4a2.8 2.8 0 0 1-4-4l4.5-4.5a1.9 1.9 0 0 1 2.7 2.7L5.9 9.5a.9.9 0 0 1-1.3-1.3l4-4',
  HIDDEN,
);
export const SendNowIcon = lineIcon(14, 'M7 11.5v-9M3 6.5l4-4 4 4', HIDDEN);
