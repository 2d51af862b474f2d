/*
 * Defines a set of icons as components that `halvetIcon` makes at load time. They share one
 * context, so a provider of it changes the class prefix of this set alone. Shapes are filled
 * `area` parts or stroked `line` parts, and a part without a colour takes the text colour. The
 * context and `INK` have to be declared before the icons, whose definitions read them straight
 * away.
 */
import { FOLDER_24, REFRESH_14 } from '@workspace-ui/icons/outlines';
import { area, createIconPrefixContext, halvetIcon, line, STRETCHED } from './halvet-icon';

/** Sets the class name prefix of the icons in this file. */
export const IconPrefixContext = createIconPrefixContext();

/** Follows the theme, so that it shows on dark surfaces, too. */
const INK = 'var(--kx-ui-color-text-1, #0B0B0F)';

/**
 * The name ends up in a class, here `halvet-icon-link-011` with the default prefix, so renaming it
 * breaks style rules that select it.
 */
export const HalvetIconLink011 = halvetIcon(IconPrefixContext, 'link-011', '0 0 14 14', [
  area(
    'M4.7 6.85 3.26 8.29a1.67 1.67 0 0 0 0 2.37l.08.08a1.67 1.67 0 0 0 2.37 0L7.15 9.3a.6.6 0 0 1 .85.85l-1.44 1.44a2.9 2.9 0 0 1-4.07 0l-.08-.08a2.9 2.9 0 0 1 0-4.07L3.85 6a.6.6 0 0 1 .85.85m1.3-3 1.44-1.44a2.9 2.9 0 0 1 4.07 0l.08.08a2.9 2.9 0 0 1 0 4.07L10.15 8a.6.6 0 0 1-.85-.85l1.44-1.44a1.67 1.67 0 0 0 0-2.37l-.08-.08a1.67 1.67 0 0 0-2.37 0L6.85 4.7A.6.6 0 0 1 6 3.85M4.93 8.23l3.3-3.3a.6.6 0 0 1 .84.84l-3.3 3.3a.6.6 0 0 1-.84-.84',
    INK,
  ),
]);

export const HalvetIconUpload011 = halvetIcon(IconPrefixContext, 'upload-011', '0 0 14 14', [
  area(
    'M6.4 9.04V2.33a.6.6 0 0 1 1.2 0v6.71a.6.6 0 0 1-1.2 0M3.66 4.65l2.92-2.92a.6.6 0 0 1 .84 0l2.92 2.92a.6.6 0 0 1-.85.85L7 3.01 4.51 5.5a.6.6 0 0 1-.85-.85M2.64 9.04v1.75a.57.57 0 0 0 .57.57h7.58a.57.57 0 0 0 .57-.57V9.04a.6.6 0 0 1 1.2 0v1.75a1.77 1.77 0 0 1-1.77 1.77H3.21a1.77 1.77 0 0 1-1.77-1.77V9.04a.6.6 0 0 1 1.2 0',
    INK,
  ),
]);

export const HalvetIconFolderFold = halvetIcon(IconPrefixContext, 'folder-fold', '0 0 24 24', [
  area(FOLDER_24),
]);

/**
 * The 14 selects the line width for that grid, so it belongs with the 14 by 14 view box.
 */
export const HalvetIconRefresh = halvetIcon(IconPrefixContext, 'refresh', '0 0 14 14', [
  line(14, REFRESH_14),
]);

/**
 * `STRETCHED` supplies defaults that a caller's props override. With the aspect ratio off, a size
 * of 32 by 16 doubles only the width, and upright strokes become twice as thick.
 */
export const HalvetIconIcon3 = halvetIcon(
  IconPrefixContext,
  'icon-3',
  '0 0 16 16',
  [
    line(
      16,
      'M3.67 7.2h8.66a1.33 1.33 0 0 1 1.34 1.33v3.8a1.33 1.33 0 0 1-1.34 1.34H3.67a1.33 1.33 0 0 1-1.34-1.34v-3.8A1.33 1.33 0 0 1 3.67 7.2m.2-2.53h8.26M5.53 2.2h4.94',
    ),
  ],
  STRETCHED,
);

/**
 * An arc can't end where it starts, so the ring is two half circles of radius 3, from y = 7.8 to
 * 13.8 and back.
 */
export const HalvetIconIcon5 = halvetIcon(
  IconPrefixContext,
  'icon-5',
  '0 0 16 16',
  [line(16, 'M5.2 7.8a3 3 0 0 1 0 6 3 3 0 0 1 0-6m2.13.87 6.34-6.34M10.8 5.2l2.13 2.13')],
  STRETCHED,
);

/**
 * The inner outline runs against the outer one, so the fill leaves the middle open and a band 1.2
 * wide remains.
 */
export const HalvetIconIcon21 = halvetIcon(
  IconPrefixContext,
  'icon-21',
  '0 0 14 14',
  [
    area(
      'M2.92 3.95h.86v-.86a1.94 1.94 0 0 1 1.94-1.94 1.94 1.94 0 0 1 1.94 1.94v.86h.97a1.5 1.5 0 0 1 1.48 1.48v.85h.8a1.94 1.94 0 0 1 1.94 1.95 1.94 1.94 0 0 1-1.94 1.94h-.8v.97a1.5 1.5 0 0 1-1.48 1.48H2.92a1.5 1.5 0 0 1-1.48-1.48V5.43a1.5 1.5 0 0 1 1.48-1.48m0 7.47h5.71a.3.3 0 0 0 .28-.28V9.57a.6.6 0 0 1 .6-.6h1.4a.74.74 0 0 0 .74-.74.74.74 0 0 0-.74-.75h-1.4a.6.6 0 0 1-.6-.6V5.43a.3.3 0 0 0-.28-.28H7.06a.6.6 0 0 1-.6-.6V3.09a.74.74 0 0 0-.74-.74.74.74 0 0 0-.75.74v1.46a.6.6 0 0 1-.59.6H2.92a.3.3 0 0 0-.28.28v5.71a.3.3 0 0 0 .28.28',
    ),
  ],
  STRETCHED,
);
