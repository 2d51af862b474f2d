/*
 * Defines a set of icons with a prefix context of its own, each built by `halvetIcon` when the
 * module loads. Simple icons are a single line or area. The round badges stack several filled
 * parts instead, and since parts are painted in list order, a shadow comes before the shape that
 * casts it. Each part's path is also its React key, so the paths within one icon have to differ.
 */
import {
  CHEVRON_DOWN_14,
  CHEVRON_RIGHT_12,
  DOCUMENT_16,
  FOLDER_24,
  MORE_16,
  REFRESH_14,
  SEARCH_14,
} from '@workspace-ui/icons/outlines';
import { area, createIconPrefixContext, halvetIcon, line, STRETCHED } from './halvet-icon';

/** Sets the class name prefix of the icons in this file. */
export const IconPrefixContext = createIconPrefixContext();

/** Follows the theme, so that it shows on dark surfaces, too. */
const INK = 'var(--kx-ui-color-text-2, #3F3F51)';

/**
 * The view box is 14 by 16 but the default size is 1em square, so the drawing keeps its ratio and
 * its box is 0.875em wide, centred.
 */
export const HalvetIconFile = halvetIcon(IconPrefixContext, 'file', '0 0 14 16', [
  line(16, DOCUMENT_16, INK),
]);

/**
 * Both bars run clockwise, so their crossing stays filled; reversing one would cut a hole there.
 */
export const HalvetIconStrokedClose = halvetIcon(IconPrefixContext, 'Stroked-close', '0 0 16 16', [
  area(
    'm4.49 3.51 8 8a.7.7 0 0 1-.98.98l-8-8a.7.7 0 0 1 .98-.98m8 .98-8 8a.7.7 0 0 1-.98-.98l8-8a.7.7 0 0 1 .98.98',
    INK,
  ),
]);

export const HalvetIconStrokedMore = halvetIcon(IconPrefixContext, 'Stroked-More', '0 0 16 16', [
  area(MORE_16, INK),
]);

/**
 * A circle of radius 8.3 around (10, 10), drawn as two half arcs from y = 1.7 to 18.3 and back.
 */
const DISC_20 = 'M10 1.7a8.3 8.3 0 0 1 0 16.6 8.3 8.3 0 0 1 0-16.6';
/**
 * The same disc 0.8 lower, so it ends at 19.1, still inside the box of 20.
 */
const DISC_SHADOW_20 = 'M10 2.5a8.3 8.3 0 0 1 0 16.6 8.3 8.3 0 0 1 0-16.6';
/**
 * The inner circle of radius 7.4 is drawn the other way round, which leaves it unfilled and gives
 * a ring 0.9 wide.
 */
const DISC_RIM_20 =
  'M10 1.7a8.3 8.3 0 0 1 0 16.6 8.3 8.3 0 0 1 0-16.6M10 2.6a7.4 7.4 0 0 0 0 14.8 7.4 7.4 0 0 0 0-14.8';

/**
 * The mark's shadow is the mark itself moved 0.4 right and 0.5 down: 10.85 becomes 11.25, and 6.1
 * becomes 6.6. A change to one path has to be made in the other.
 */
export const HalvetIconDangerTip = halvetIcon(IconPrefixContext, 'dangerTip', '0 0 20 20', [
  area(DISC_SHADOW_20, '#141414', 0.08),
  area(DISC_20, '#F63D68'),
  area(DISC_RIM_20, '#E31B54'),
  area(
    'M11.25 6.6v4.3a.85.85 0 0 1-1.7 0V6.6a.85.85 0 0 1 1.7 0M10.4 13a1 1 0 0 1 0 2 1 1 0 0 1 0-2',
    '#141414',
    0.2,
  ),
  area(
    'M10.85 6.1v4.3a.85.85 0 0 1-1.7 0V6.1a.85.85 0 0 1 1.7 0M10 12.5a1 1 0 0 1 0 2 1 1 0 0 1 0-2',
    '#fff',
  ),
]);

/**
 * The line ends at (10.21, 3.79), and the head, drawn from x = 4.96, turns its corner on that same
 * point.
 */
export const HalvetIconArrowUpRight = halvetIcon(IconPrefixContext, 'arrow-up-right', '0 0 14 14', [
  line(14, 'm3.79 10.21 6.42-6.42m-5.25 0h5.25v5.25'),
]);

/**
 * The body starts with a move relative to the end of the handle, so a wider handle also shifts the
 * body. The two bars have an absolute start and stay put.
 */
export const HalvetIconDelete = halvetIcon(IconPrefixContext, 'delete', '0 0 14 14', [
  line(
    14,
    'M2.33 3.79h9.34m-6.54 0V2.74a.8.8 0 0 1 .82-.81h2.1a.8.8 0 0 1 .82.81v1.05m-5.49 0 .51 7.2a1.17 1.17 0 0 0 1.16 1.09h3.9a1.17 1.17 0 0 0 1.16-1.09l.51-7.2M5.83 6.42v3.03m2.34-3.03v3.03',
  ),
]);

export const HalvetIconFolderFold = halvetIcon(IconPrefixContext, 'folder-fold', '0 0 24 24', [
  area(FOLDER_24),
]);

export const HalvetIconFolderOpen = halvetIcon(IconPrefixContext, 'folder-open', '0 0 12 12', [
  area(
    'M.9 9.3V3.5a1.55 1.55 0 0 1 1.55-1.55h1.96a1 1 0 0 1 .82.4l.79 1H8.4A1.55 1.55 0 0 1 9.95 4.9v.7a.55.55 0 0 1-1.1 0v-.7a.45.45 0 0 0-.45-.45H5.99a1 1 0 0 1-.82-.4l-.79-1H2.45A.45.45 0 0 0 2 3.5v5.8a.55.55 0 0 1-1.1 0m.46-.69 1.1-2.77a1.25 1.25 0 0 1 1.17-.79h6.55a1.25 1.25 0 0 1 1.17 1.7l-.94 2.43a1.35 1.35 0 0 1-1.26.87H2.34a1.05 1.05 0 0 1-.98-1.44m8.02.18.94-2.44a.15.15 0 0 0-.14-.2H3.63a.2.2 0 0 0-.14.09L2.41 8.95h6.74a.3.3 0 0 0 .23-.16',
  ),
]);

/**
 * `useCurrentColor` is on by default, so the black fill shows only if a caller turns it off.
 */
export const HalvetIconFolderUpload = halvetIcon(
  IconPrefixContext,
  'folder-upload',
  '0 0 15 14',
  [
    area(
      'M1.65 9.92V4.08a1.77 1.77 0 0 1 1.77-1.76H5.7a1.2 1.2 0 0 1 .93.45l.93 1.18h4.02a1.77 1.77 0 0 1 1.77 1.77v4.2a1.77 1.77 0 0 1-1.77 1.76H3.42a1.77 1.77 0 0 1-1.77-1.76m10.5 0v-4.2a.57.57 0 0 0-.57-.57H7.55a1.2 1.2 0 0 1-.93-.45l-.93-1.18H3.42a.57.57 0 0 0-.57.56v5.84a.57.57 0 0 0 .57.56h8.16a.57.57 0 0 0 .57-.56M8.1 6.13v3.38a.6.6 0 0 1-1.2 0V6.13a.6.6 0 0 1 1.2 0M5.81 7.22h3.38a.6.6 0 0 1 0 1.2H5.81a.6.6 0 0 1 0-1.2',
      '#000',
    ),
  ],
  { useCurrentColor: true },
);

/**
 * Stacked like `dangerTip`, with the dot above the bar. The colours are given in Display P3, with
 * channels from 0 to 1: .0784 is 20 of 255, or 14 in hex.
 */
export const HalvetIconInfoCircleFill = halvetIcon(IconPrefixContext, 'info-circle-fill', '0 0 20 20', [
  area(DISC_SHADOW_20, 'color(display-p3 .0784 .0784 .0784)', 0.08),
  area(DISC_20, 'color(display-p3 .4392 .4588 1)'),
  area(DISC_RIM_20, 'color(display-p3 .3216 .3216 1)'),
  area(
    'M10.4 6a1 1 0 0 1 0 2 1 1 0 0 1 0-2M11.25 10v4.3a.85.85 0 0 1-1.7 0V10a.85.85 0 0 1 1.7 0',
    'color(display-p3 .0784 .0784 .0784)',
    0.2,
  ),
  area('M10 5.5a1 1 0 0 1 0 2 1 1 0 0 1 0-2M10.85 9.5v4.3a.85.85 0 0 1-1.7 0V9.5a.85.85 0 0 1 1.7 0', '#fff'),
]);

/**
 * The letter and the arrow run against the plate's outline, so they are holes that show the
 * background and need no colour.
 */
export const HalvetIconDownloadMarkdown = halvetIcon(IconPrefixContext, 'download-markdown', '0 0 12 12', [
  area(
    'M1.9 2h8.2a1.6 1.6 0 0 1 1.6 1.6v4.8a1.6 1.6 0 0 1-1.6 1.6H1.9A1.6 1.6 0 0 1 .3 8.4V3.6A1.6 1.6 0 0 1 1.9 2M2.8 7.9V5.6l.87 1.07a.55.55 0 0 0 .86 0L5.4 5.6v2.3a.5.5 0 0 0 1 0V4.34a.55.55 0 0 0-.98-.35L4.1 5.61 2.78 3.99a.55.55 0 0 0-.98.35V7.9a.5.5 0 0 0 1 0M8.3 5.9H7.22a.2.2 0 0 0-.16.32l1.51 1.89a.3.3 0 0 0 .46 0l1.51-1.89a.2.2 0 0 0-.16-.32H9.3V4a.3.3 0 0 0-.3-.3h-.4a.3.3 0 0 0-.3.3z',
  ),
]);

export const HalvetIconChevronRight = halvetIcon(IconPrefixContext, 'chevron-right', '0 0 12 12', [
  line(12, CHEVRON_RIGHT_12),
]);

export const HalvetIconCheckMark = halvetIcon(IconPrefixContext, 'check-mark', '0 0 20 20', [
  area('M10 1.67a8.33 8.33 0 0 1 0 16.66 8.33 8.33 0 0 1 0-16.66', '#0DA39E'),
  area(
    'm6.8 9.7 2.06 2.06 4.3-4.92a.85.85 0 0 1 1.28 1.12l-4.9 5.6a.85.85 0 0 1-1.24.04l-2.7-2.7a.85.85 0 0 1 1.2-1.2',
    '#fff',
  ),
]);

export const HalvetIconRefresh = halvetIcon(IconPrefixContext, 'refresh', '0 0 14 14', [
  line(14, REFRESH_14),
]);

/**
 * The chevron is a filled outline, so its thickness lies in the path and `LINE_WIDTHS` has no
 * effect on it.
 */
export const HalvetIconIcon7 = halvetIcon(
  IconPrefixContext,
  'icon-7',
  '0 0 14 14',
  [
    area(
      'M3.92 4.83 7 7.9l3.08-3.07a.6.6 0 0 1 .84.84l-3.5 3.5a.6.6 0 0 1-.84 0l-3.5-3.5a.6.6 0 0 1 .84-.84',
    ),
  ],
  STRETCHED,
);

/**
 * Further pairs after a move are lines: (4, 4) to (12, 12), then a move up by 8 to (12, 4) and a
 * line to (4, 12).
 */
export const HalvetIconClose = halvetIcon(IconPrefixContext, 'close', '0 0 16 16', [
  line(16, 'm4 4 8 8m0-8-8 8'),
]);

export const HalvetIconBack = halvetIcon(IconPrefixContext, 'back', '0 0 16 16', [line(16, 'M10 4 6 8l4 4')]);

/**
 * The shaft ends at (3, 8), which is also the tip of the head, so both have to move together.
 */
export const HalvetIconArrowLeft = halvetIcon(IconPrefixContext, 'arrow-left', '0 0 16 16', [
  line(16, 'M13 8H3m4-4L3 8l4 4'),
]);

export const HalvetIconSearch = halvetIcon(IconPrefixContext, 'search', '0 0 14 14', [line(14, SEARCH_14)]);

export const HalvetIconSelected = halvetIcon(IconPrefixContext, 'selected', '0 0 16 16', [
  line(16, 'm3 8.33 3.33 3.34L13 4.33'),
]);

export const HalvetIconPlus = halvetIcon(IconPrefixContext, 'plus', '0 0 16 16', [
  line(16, 'M8 3.33v9.34M3.33 8h9.34'),
]);

/**
 * The corners of the eye are 12.66 apart, less than the arcs' diameter of 14.02, so each lid is
 * flatter than a half circle.
 */
export const HalvetIconView = halvetIcon(IconPrefixContext, 'view', '0 0 16 16', [
  line(
    16,
    'M1.67 8a7.01 7.01 0 0 1 12.66 0m0 0A7.01 7.01 0 0 1 1.67 8M8 5.93a2.07 2.07 0 0 1 0 4.14 2.07 2.07 0 0 1 0-4.14',
  ),
]);

export const HalvetIconChevronDown = halvetIcon(IconPrefixContext, 'chevron-down', '0 0 14 14', [
  line(14, CHEVRON_DOWN_14),
]);

/**
 * The rear sheet is left open, from (3.33, 10.33) round to (10.33, 3.33). The front sheet has no
 * fill, so it wouldn't hide a complete outline behind it.
 */
export const HalvetIconCopy = halvetIcon(IconPrefixContext, 'copy', '0 0 16 16', [
  line(
    16,
    'M7.13 5.67h5.07a1.47 1.47 0 0 1 1.47 1.46v5.07a1.47 1.47 0 0 1-1.47 1.47H7.13a1.47 1.47 0 0 1-1.46-1.47V7.13a1.47 1.47 0 0 1 1.46-1.46m-3.8 4.66h-.06a.93.93 0 0 1-.94-.93V3.8A1.47 1.47 0 0 1 3.8 2.33h5.6a.93.93 0 0 1 .93.94v.06',
  ),
]);

/**
 * The upright line runs from 5.8 to 10.2, exactly between the edges of the two left rings, so it
 * doesn't enter them. The branch leaves the right ring at its lower edge, 7.47.
 */
export const HalvetIconSource = halvetIcon(IconPrefixContext, 'source', '0 0 16 16', [
  line(
    16,
    'M4.33 2.2a1.8 1.8 0 0 1 0 3.6 1.8 1.8 0 0 1 0-3.6m0 8a1.8 1.8 0 0 1 0 3.6 1.8 1.8 0 0 1 0-3.6m7.34-6.33a1.8 1.8 0 0 1 0 3.6 1.8 1.8 0 0 1 0-3.6M4.33 5.8v4.4m7.34-2.73v-.14a2 2 0 0 1-2 2H4.33',
  ),
]);

/**
 * Two quarter arcs of radius 3.6 make the turn, taking the line from y = 5.67 down to 12.87.
 */
export const HalvetIconRollback = halvetIcon(IconPrefixContext, 'rollback', '0 0 16 16', [
  line(16, 'm5.67 2.67-3 3 3 3m-3-3h7.06a3.6 3.6 0 0 1 3.6 3.6 3.6 3.6 0 0 1-3.6 3.6h-3.4'),
]);

/**
 * The large-arc flag is needed: the ends are only 5.34 apart on a circle 8.66 wide, and without it
 * the bulb would shrink to the short arc between them.
 */
export const HalvetIconTypeExperience = halvetIcon(IconPrefixContext, 'type-experience', '0 0 16 16', [
  line(
    16,
    'M5.33 9.95a4.33 4.33 0 1 1 5.34 0m-5 .18v1.2a.67.67 0 0 0 .66.67h3.34a.67.67 0 0 0 .66-.67v-1.2m-3.4 4h2.14',
  ),
]);

/**
 * The three bars share a baseline at y = 11.47 and rise by 1.6, 3.47 and 2.54.
 */
export const HalvetIconTypeReport = halvetIcon(IconPrefixContext, 'type-report', '0 0 16 16', [
  line(
    16,
    'M4 2h5.33l4 4v6.67A1.33 1.33 0 0 1 12 14H4a1.33 1.33 0 0 1-1.33-1.33V3.33A1.33 1.33 0 0 1 4 2m5.33 0v3.33A.67.67 0 0 0 10 6h3.33m-7.86 5.47v-1.6M8 11.47V8m2.53 3.47V8.93',
  ),
]);
