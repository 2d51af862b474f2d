/*
 * Builds the agent-connect icons from path data, each in one of two frames. Coordinates must fit
 * the frame's `viewBox`.
 */
import { drawing } from '@ui-base/icons/drawing';
import { lines, shape } from '@ui-base/icons/line-art';

/**
 * A 16-unit drawing at size 20, so 4 path units come out as 5.
 */
const GLYPH_FRAME = { width: 20, height: 20, viewBox: '0 0 16 16' };
const EYE_FRAME = { viewBox: '0 0 48 48' };

export const McpGlyph = drawing(
  GLYPH_FRAME,
  lines(
    'M2 7.6 7.2 2.4a1.9 1.9 0 0 1 2.7 2.7L6 9m3.9-3.9a1.9 1.9 0 0 1 2.7 2.7l-4.5 4.5a.6.6 0 0 0 0 .9l1 1M8.5 3.8 4.7 7.6a1.9 1.9 0 0 0 2.7 2.7l3.8-3.8',
    1.2,
  ),
);
export const CliGlyph = drawing(GLYPH_FRAME, lines('m3 4 4 4-4 4m5.5 0H13', 1.2));
export const ApiGlyph = drawing(GLYPH_FRAME, lines('M4.5 5 1.5 8l3 3m7-6 3 3-3 3M9.2 3 6.8 13', 1.2));
export const SdkGlyph = drawing(
  GLYPH_FRAME,
  shape('m3.8 7.6 4.6 4.6-.9.9a3.25 3.25 0 0 1-4.6-4.6zm3.8-3.8.9-.9a3.25 3.25 0 0 1 4.6 4.6l-.9.9z') +
    lines('m1.5 14.5 1.6-1.6m9.8-9.8 1.6-1.6M5 8.8l1.5-1.5M7.2 11l1.5-1.5', 1.2),
);

/**
 * The pupil's `m15 0` counts from (4,24), where `z` returns, so the circle of radius 5 is centred
 * on (24,24).
 */
export const EyeIcon = drawing(
  EYE_FRAME,
  lines(
    'M4 24c5-8 12-13 20-13s15 5 20 13c-5 8-12 13-20 13S9 32 4 24zm15 0a5 5 0 1 0 10 0 5 5 0 0 0-10 0z',
    4,
  ),
);
export const EyeOffIcon = drawing(
  EYE_FRAME,
  lines(
    'M13 14c-3 2-6 6-9 10 5 8 12 13 20 13 4 0 7-1 11-3M21 11h3c8 0 15 5 20 13l-4 5M20 21a5 5 0 0 0 7 7M7 7l34 34',
    4,
  ),
);
