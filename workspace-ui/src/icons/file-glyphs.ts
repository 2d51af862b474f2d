/*
 * Builds coloured file glyphs at load time by joining SVG fragments into one string and handing it
 * to `drawing` with a shared frame. Later fragments paint over earlier ones, so the sheet from
 * `page` has to come before the white mark on it.
 */
import { BLOCK_FRAME, drawing } from '@ui-base/icons/drawing';
import { shape, square } from '@ui-base/icons/line-art';

const FRAME = { ...square(16), ...BLOCK_FRAME };
const GREEN = '#26C679';
const BLUE = '#4071FF';
const RED = '#FF5753';

/**
 * The sheet's top edge stops at x = 9 to leave a notch, which the second shape fills as a folded
 * corner with its own value of 0.4.
 */
const page = (color: string): string =>
  shape(
    'M4.3 1h4.4a.3.3 0 0 1 .3.3v3.3a.9.9 0 0 0 .9.9h3.3a.3.3 0 0 1 .3.3v7.4a1.8 1.8 0 0 1-1.8 1.8H4.3a1.8 1.8 0 0 1-1.8-1.8V2.8A1.8 1.8 0 0 1 4.3 1',
    color,
  ) +
  shape('m10.58 1.98 1.94 1.94a.4.4 0 0 1-.29.68H10.5a.6.6 0 0 1-.6-.6V2.27a.4.4 0 0 1 .68-.29', color, 0.4);

/**
 * The path goes into a double-quoted attribute unescaped, so it must hold no such quote. In the
 * shadow colour, the last byte 26 is 38 of 255, about 15% black.
 */
const raised = (path: string): string =>
  `<path d="${path}" fill="#fff" filter="drop-shadow(0 .4px .4px #00000026)"/>`;

/**
 * The stem's top, at y = 11.5, reaches into the cradle's band from 11.1 to 12.5, so the two meet
 * without a gap.
 */
export const AudioFileGlyph = drawing(
  FRAME,
  shape(
    'M8 1a2.6 2.6 0 0 1 2.6 2.6v3.2A2.6 2.6 0 0 1 8 9.4a2.6 2.6 0 0 1-2.6-2.6V3.6A2.6 2.6 0 0 1 8 1',
    GREEN,
  ) +
    shape(
      'M8.7 12.2v2.4a.7.7 0 0 1-1.4 0v-2.4a.7.7 0 0 1 1.4 0m-3.1 1.7h4.8a.7.7 0 0 1 0 1.4H5.6a.7.7 0 0 1 0-1.4',
      GREEN,
    ) +
    shape(
      'M3.8 7.2v-.3A4.2 4.2 0 0 0 8 11.1a4.2 4.2 0 0 0 4.2-4.2v.3a.7.7 0 0 1 1.4 0v-.3A5.6 5.6 0 0 1 8 12.5a5.6 5.6 0 0 1-5.6-5.6v.3a.7.7 0 0 1 1.4 0',
      GREEN,
      0.3,
    ),
);

export const VideoFileGlyph = drawing(
  FRAME,
  shape('M3 3.2h5.8a2 2 0 0 1 2 2v5.6a2 2 0 0 1-2 2H3a2 2 0 0 1-2-2V5.2a2 2 0 0 1 2-2', BLUE) +
    shape(
      'm11.88 6.48 2.28-1.55a.6.6 0 0 1 .94.5v5.14a.6.6 0 0 1-.94.5l-2.28-1.55a.4.4 0 0 1-.18-.33V6.81a.4.4 0 0 1 .18-.33',
      BLUE,
      0.3,
    ),
);

export const PdfFileGlyph = drawing(
  FRAME,
  page(RED) +
    raised(
      'm4.73 12.19 2.65-4.7a.98.98 0 0 1 1.67-.04l.01.01a.9.9 0 0 1-.07 1.09l-.23.28a.77.77 0 0 0 .3 1.21l.2.08a.93.93 0 0 1-.33 1.78l-3.82.12a.43.43 0 0 1-.02-.84l3.81-.13a.08.08 0 0 0 .03-.14l-.2-.09a1.63 1.63 0 0 1-.62-2.54l.23-.27a.1.1 0 0 0 .01-.09l-.02-.02a.13.13 0 0 0-.21.01l-2.65 4.7a.43.43 0 0 1-.74-.42',
    ),
);

export const PresentationFileGlyph = drawing(
  FRAME,
  page(RED) +
    shape(
      'M5.55 13V7.6a.65.65 0 0 1 .65-.65h2.1a2.15 2.15 0 0 1 2.15 2.15v.1a2.15 2.15 0 0 1-2.15 2.15H6.2a.65.65 0 0 1 0-1.3h2.1a.85.85 0 0 0 .85-.85v-.1a.85.85 0 0 0-.85-.85H6.85V13a.65.65 0 0 1-1.3 0',
      '#fff',
    ),
);

export const WordFileGlyph = drawing(
  FRAME,
  page(BLUE) +
    raised(
      'm5.14 7.61 1.13 3.24 1.02-2.28a.77.77 0 0 1 1.42 0l1.02 2.28 1.13-3.24a.57.57 0 0 1 1.08.38l-1.43 4.12a.77.77 0 0 1-1.44.07L8 9.8l-1.07 2.38a.77.77 0 0 1-1.44-.07L4.06 7.99a.57.57 0 0 1 1.08-.38',
    ),
);
