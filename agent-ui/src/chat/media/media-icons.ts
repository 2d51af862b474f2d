/*
 * Builds the icon components for attachments from SVG path strings. The file icons share one page
 * outline and differ in tone and mark, and their colours come from CSS variables, so they follow
 * the theme. Each is given `aria-hidden`, so a control that holds just an icon needs a label of
 * its own.
 */
import { drawing } from '@ui-base/icons/drawing';
import { lineIcon, lines, shape, square } from '@ui-base/icons/line-art';

const HIDDEN = { 'aria-hidden': true };
const PAGE = 'M4 1h5.5L14 5.5v8a1.5 1.5 0 0 1-1.5 1.5h-9A1.5 1.5 0 0 1 2 13.5v-11A1.5 1.5 0 0 1 3.5 1z';

/** Draws a page in one of the theme's tones, with a mark in the contrasting colour. */
const fileIcon = (tone: string, mark: string) =>
  drawing(
    { ...square(16), ...HIDDEN },
    `${shape(PAGE, `var(--kx-ui-color-${tone})`)}<g color="var(--kx-ui-color-on-accent)">${mark}</g>`,
  );

export const VideoFileIcon = fileIcon('magenta', shape('m6.3 6.3 4.2 2.6-4.2 2.6z'));
export const ImageFileIcon = fileIcon(
  'purple',
  shape('m4 12.5 2.6-3.3 1.6 1.8 1.5-2.2 2.3 3.7zM5.7 5a1.1 1.1 0 1 0 0 2.2 1.1 1.1 0 0 0 0-2.2'),
);
export const PdfFileIcon = fileIcon(
  'danger',
  lines('M4.8 12c1.6-1 3-4 3-6.3.2 2.3 1.7 4.3 3.6 4.9-2.2-.3-4.6.3-6.6 1.4', 1),
);
export const GenericFileIcon = fileIcon('accent', lines('M5 8h6M5 11h4', 1.2));
export const AudioIcon = lineIcon(16, 'M2 7v2m3-4.5v7M8 2v12m3-9v6m3-4v2', HIDDEN);
/**
 * Radius 8 around 8.5 leaves half a unit on each side for a stroke one unit wide.
 */
export const CloseBadgeIcon = drawing(
  { ...square(17), ...HIDDEN },
  `<circle cx="8.5" cy="8.5" r="8" fill="var(--kx-ui-color-inverse)" stroke="var(--kx-ui-color-surface)"/>
   <g color="var(--kx-ui-color-on-accent)">${lines('m6 6 5 5m0-5-5 5', 1.4)}</g>`,
);
