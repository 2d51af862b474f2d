/*
 * Builds the picker's line icons from path data; both chevrons point left, toward earlier months
 * and years.
 */
import { lineIcon } from '@ui-base/icons/line-art';

export const ChevronIcon = lineIcon(12, 'M7.5 2.5 4 6l3.5 3.5');
export const DoubleChevronIcon = lineIcon(12, 'M5.75 2.5 2.25 6l3.5 3.5m4-7L6.25 6l3.5 3.5');
export const CalendarIcon = lineIcon(
  14,
  'M3 2.9h8a1 1 0 0 1 1 1V11a1 1 0 0 1-1 1H3a1 1 0 0 1-1-1V3.9a1 1 0 0 1 1-1M2 6h10M4.7 1.7v2m4.6-2v2',
);
