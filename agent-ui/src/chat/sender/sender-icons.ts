/*
 * Supplies the icons for the sender's controls as SVG path data. Each path is drawn on a square
 * grid of the size given with it, so the two must change together.
 */
import { drawing } from '@ui-base/icons/drawing';
import { lineIcon, lines, shape, square } from '@ui-base/icons/line-art';

/**
 * Screen readers skip these icons, so a button that shows nothing else needs its own accessible
 * name.
 */
const HIDDEN = { 'aria-hidden': true };

export const ArrowUpIcon = lineIcon(16, 'M8 13V3M3.5 7.5 8 3l4.5 4.5', HIDDEN);
export const ArrowRightIcon = lineIcon(12, 'M2 6h8M7 3l3 3-3 3', HIDDEN);
/**
 * The path runs from (3, 4.5) down to (6, 7.5) and up to (9, 4.5), so its tip lies on the middle
 * column of the 12-unit grid.
 */
export const ChevronDownIcon = lineIcon(12, 'm3 4.5 3 3 3-3', HIDDEN);
export const ChevronUpIcon = lineIcon(12, 'm3 7.5 3-3 3 3', HIDDEN);
export const ChevronLeftIcon = lineIcon(12, 'm7.5 3-3 3 3 3', HIDDEN);
export const ChevronRightIcon = lineIcon(12, 'm4.5 3 3 3-3 3', HIDDEN);
export const CheckIcon = lineIcon(14, 'm3 7.5 2.7 2.7L11 4.5', HIDDEN);
export const CrossIcon = lineIcon(14, 'm3.5 3.5 7 7m0-7-7 7', HIDDEN);
export const PlusIcon = lineIcon(14, 'M7 2.5v9M2.5 7h9', HIDDEN);
export const PenIcon = lineIcon(14, 'm2.5 11.5.5-2.5 6.5-6.5 2 2L5 11zM8.3 3.7l2 2', HIDDEN);
export const TrashIcon = lineIcon(14, 'M2.5 4h9M5.5 4V2.5h3V4M3.5 4l.5 7.5h6l.5-7.5M6 6.5V9m2-2.5V9', HIDDEN);
export const LinkIcon = lineIcon(
  14,
  'm5.5 8.5 3-3M6.3 3.7l.8-.8a2.8 2.8 0 0 1 4 4l-.8.8M7.7 10.3l-.8.8a2.8 2.8 0 0 1-4-4l.8-.8',
  HIDDEN,
);
export const DownloadIcon = lineIcon(16, 'M8 2.5v8M4.5 7 8 10.5 11.5 7M3 13.5h10', HIDDEN);
export const GuideIcon = lineIcon(12, 'M2.5 1.5h7v9h-7zM4.5 4.5h3m-3 2.5h3', HIDDEN);
export const SlidersIcon = lineIcon(14, 'M2 4.5h10M2 9.5h10M5 3v3m4 2v3', HIDDEN);
/**
 * The bar ends at y = 8.5, and the stroke of length 0.01 at y = 11 is the dot below it.
 */
export const WarningIcon = lineIcon(16, 'M8 2a6 6 0 1 0 0 12A6 6 0 0 0 8 2M8 5v3.5M8 11v.01', HIDDEN);
/**
 * This icon joins an outline and a filled shape: a circle of radius 6.5 around (8, 8) and a 5 by 5
 * square with the same centre.
 */
export const StopIcon = drawing(
  { ...square(16), ...HIDDEN },
  lines('M8 1.5a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13', 1.4) + shape('M5.5 5.5h5v5h-5z'),
);
