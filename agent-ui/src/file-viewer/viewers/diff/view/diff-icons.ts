/*
 * Builds the diff view's icons from SVG path strings, grouped by file status and by copy state.
 */
import { lineIcon } from '@ui-base/icons/line-art';

/**
 * Four status icons append their own strokes to this outline. Each addition begins with an
 * absolute `M`, so it doesn't depend on where the outline ends.
 */
const FILE = 'M9.5 1.75H4.25a1 1 0 0 0-1 1v10.5a1 1 0 0 0 1 1h7.5a1 1 0 0 0 1-1V5z';
const SHEETS = 'M5 5h7v7H5zM9 5V2H2v7h3';

export const STATUS_ICONS = {
  added: lineIcon(16, `${FILE}M8 6.5v4M6 8.5h4`),
  deleted: lineIcon(16, `${FILE}M6 8.5h4`),
  renamed: lineIcon(16, `${FILE}M5.75 8.5h4.5M8.5 6.75l1.75 1.75-1.75 1.75`),
  copied: lineIcon(16, 'M5.5 5.5h8v8h-8zM10.5 5.5v-3h-8v8h3'),
  mode: lineIcon(16, 'M3.5 7.25h9v6.5h-9zM5.5 7.25V4.75a2.5 2.5 0 0 1 5 0v2.5'),
  modified: lineIcon(16, `${FILE}M6 7.5h4M6 10.5h4`),
};

export const ArrowIcon = lineIcon(14, 'M2.5 7h9M8 3.5 11.5 7 8 10.5');

export const COPY_ICONS = {
  idle: lineIcon(14, SHEETS),
  success: lineIcon(14, 'm2.5 7.5 3 3 6-7'),
  error: lineIcon(14, 'm3.5 3.5 7 7M10.5 3.5l-7 7'),
};
