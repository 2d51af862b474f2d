/*
 * Maps a fixed set of names to drawings and renders the chosen one with a default size and ARIA
 * attributes. The drawings come from several grids, and UiIcon evens them out by passing one size
 * for nearly all of them. It handles accessibility itself, which is why the table holds bare
 * drawings and not the icons already wrapped for it. A new key in the table is at once an accepted
 * name.
 */
import { BLOCK_FRAME, drawing, type IconProps } from '@ui-base/icons/drawing';
import { lines, shape, square } from '@ui-base/icons/line-art';
import { HistoryGlyph } from './interface-icons';
import { RemoveIcon } from './remove-icon';

const FONT_SIZE = { width: '1em', height: '1em' };

/**
 * The stroke width sits on the frame here, whereas `bulb` and `tool` pass theirs to `lines`. It is
 * in view box units: 1.4 stays 1.4 at a size of 16.
 */
const NewSessionIcon = drawing(
  { viewBox: '0 0 16 16', strokeWidth: 1.4 },
  lines(
    'M3.87 2.67h8.26a1.67 1.67 0 0 1 1.67 1.66v5.34a1.67 1.67 0 0 1-1.67 1.66h-4.6l-2.66 2.4v-2.4h-1A1.67 1.67 0 0 1 2.2 9.67V4.33a1.67 1.67 0 0 1 1.67-1.66M8 5v4M6 7h4',
  ),
);

const ContextCloseIcon = drawing(
  { ...square(14), ...BLOCK_FRAME, strokeWidth: 1.2 },
  lines('m3.5 3.5 7 7m0-7-7 7'),
);

/**
 * Stroke widths follow each drawing's grid. At the default size of 16, the 4 of `tool` comes out
 * as 4 × 16 / 48, about 1.33, and the 1.6 of `bulb` as 1.6 × 16 / 24, about 1.07.
 */
const UI_ICONS = {
  bulb: drawing(
    { ...BLOCK_FRAME, ...FONT_SIZE, viewBox: '0 0 24 24' },
    lines(
      'M9.49 16.06a4.6 4.6 0 1 1 5.02 0M9.5 16v1.8a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1V16m-3.7 5.6h2.4M12 2.4v1.8M5.1 5.3l1.3 1.3m12.5-1.3-1.3 1.3M2.2 12.2H4m17.8 0H20',
      1.6,
    ),
  ),
  book: drawing(
    { ...BLOCK_FRAME, ...FONT_SIZE, viewBox: '0 0 14.333 13', strokeWidth: 1.2 },
    lines(
      'M7.17 3.07 5.99 1.88a2.3 2.3 0 0 0-1.65-.68h-2.5a.67.67 0 0 0-.67.67V9.2a.67.67 0 0 0 .67.67h2.5a2.3 2.3 0 0 1 1.65.68l1.18 1.18 1.18-1.18A2.3 2.3 0 0 1 10 9.87h2.5a.67.67 0 0 0 .67-.67V1.87a.67.67 0 0 0-.67-.67H10a2.3 2.3 0 0 0-1.65.68zm0 0v8.66',
    ),
  ),
  video: drawing(
    { ...BLOCK_FRAME, ...FONT_SIZE, viewBox: '0 0 24 24' },
    shape(
      'M10.2 7.2h8.6a3 3 0 0 1 3 3v8.6a3 3 0 0 1-3 3h-8.6a3 3 0 0 1-3-3v-8.6a3 3 0 0 1 3-3m0 13h8.6a1.4 1.4 0 0 0 1.4-1.4v-8.6a1.4 1.4 0 0 0-1.4-1.4h-8.6a1.4 1.4 0 0 0-1.4 1.4v8.6a1.4 1.4 0 0 0 1.4 1.4m-5.4-3.4h-.2a2.4 2.4 0 0 1-2.4-2.4V5.2a3 3 0 0 1 3-3h9.2a2.4 2.4 0 0 1 2.4 2.4v.2a.8.8 0 0 1-1.6 0v-.2a.8.8 0 0 0-.8-.8H5.2a1.4 1.4 0 0 0-1.4 1.4v9.2a.8.8 0 0 0 .8.8h.2a.8.8 0 0 1 0 1.6m9.04-5.49 3.45 2.17a1.2 1.2 0 0 1 0 2.04l-3.45 2.17A1.2 1.2 0 0 1 12 16.67v-4.34a1.2 1.2 0 0 1 1.84-1.02m-.24 4.64 2.3-1.45-2.3-1.45z',
    ),
  ),
  report: drawing(
    { ...BLOCK_FRAME, ...FONT_SIZE, viewBox: '0 0 14 14' },
    shape(
      'M3.5 1.15h4.67a.6.6 0 0 1 .42.18l3.5 3.5a.6.6 0 0 1 .18.42v5.83a1.77 1.77 0 0 1-1.77 1.77h-7a1.77 1.77 0 0 1-1.77-1.77V2.92A1.77 1.77 0 0 1 3.5 1.15m0 10.5h7a.57.57 0 0 0 .57-.57V5.5L7.92 2.35H3.5a.57.57 0 0 0-.57.57v8.16a.57.57 0 0 0 .57.57m5.27-9.9v2.9h2.9a.6.6 0 0 1 0 1.2H8.75a1.2 1.2 0 0 1-1.18-1.18V1.75a.6.6 0 0 1 1.2 0m-4.1 5.23h4.66a.6.6 0 0 1 0 1.2H4.67a.6.6 0 0 1 0-1.2m0 2.34h3.21a.6.6 0 0 1 0 1.2H4.67a.6.6 0 0 1 0-1.2',
    ),
  ),
  history: HistoryGlyph,
  newSession: NewSessionIcon,
  remove: RemoveIcon,
  tool: drawing(
    { viewBox: '0 0 48 48' },
    lines(
      'm8.21 33.29 11.26-11.27a2 2 0 0 0 .55-1.81l-.93-4.62a4 4 0 0 1 1.1-3.62l6.11-6.1a2 2 0 0 1 3.21.54l1.56 3.25a2 2 0 0 1-.39 2.28l-2.25 2.25a2 2 0 0 0 0 2.83l2.55 2.55a2 2 0 0 0 2.83 0l2.25-2.25a2 2 0 0 1 2.28-.39l3.25 1.56a2 2 0 0 1 .54 3.21l-6.1 6.11a4 4 0 0 1-3.62 1.1l-4.62-.93a2 2 0 0 0-1.81.55L14.71 39.79a4.4 4.4 0 0 1-6.22 0l-.28-.28a4.4 4.4 0 0 1 0-6.22',
      4,
    ),
  ),
  contextFolder: drawing(
    { ...square(14), ...BLOCK_FRAME },
    shape(
      'M1.15 9.92V4.08a1.77 1.77 0 0 1 1.77-1.76H5.2a1.2 1.2 0 0 1 .93.45l.93 1.18h4.02a1.77 1.77 0 0 1 1.77 1.77v4.2a1.77 1.77 0 0 1-1.77 1.76H2.92a1.77 1.77 0 0 1-1.77-1.76m10.5 0v-4.2a.57.57 0 0 0-.57-.57H7.05a1.2 1.2 0 0 1-.93-.45l-.93-1.18H2.92a.57.57 0 0 0-.57.56v5.84a.57.57 0 0 0 .57.56h8.16a.57.57 0 0 0 .57-.56',
    ),
  ),
  contextClose: ContextCloseIcon,
};

/**
 * Derived from the table, so a misspelt name fails to compile and no second list has to be kept.
 */
export type UiIconName = keyof typeof UI_ICONS;

export interface UiIconProps extends Omit<IconProps, 'name'> {
  name: UiIconName;
}

/** Renders a small icon by name. Props override the defaults. */
export function UiIcon({ name, 'aria-label': label, ...own }: UiIconProps) {
  const Drawing = UI_ICONS[name];
  // Width and height both default to this number, but separately: a caller who passes only a width
  // of 24 for `history` still gets a height of 12.667.
  const size = name === 'history' ? 12.667 : 16;
  // The label is taken out of the props so that `aria-hidden` can depend on it. Both a missing and
  // an empty label hide the icon, though an empty one is still written out. The remaining props
  // are spread last, so an explicit `aria-hidden` wins even over a label.
  return (
    <Drawing
      width={size}
      height={size}
      aria-hidden={label ? undefined : true}
      aria-label={label}
      focusable="false"
      {...own}
    />
  );
}
