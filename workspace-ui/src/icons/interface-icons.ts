/*
 * Builds icons from SVG path data: `lineIcon` and `solidIcon` take a grid size, a path and
 * optional frame attributes, and `withIconAria` adds the handling for assistive technology.
 * Drawings exported as glyphs stay unwrapped, so that code which sets its own ARIA attributes,
 * such as UiIcon, can use them directly. A frame passed as the last argument changes how a drawing
 * is shown, while the path keeps its own coordinates. Paths from `./outlines` or a local constant
 * may serve several icons, so an edit there reaches each of them.
 */
import { BLOCK_FRAME, drawing, withIconAria } from '@ui-base/icons/drawing';
import { lineIcon, shape, solidIcon, square } from '@ui-base/icons/line-art';
import {
  CHEVRON_DOWN_14,
  CHEVRON_RIGHT_12,
  DOCUMENT_16,
  FOLDER_24,
  MORE_16,
  REFRESH_14,
  SEARCH_14,
} from './outlines';

/**
 * Shows a path at 16 by 16 whatever grid it was drawn on. A 12-unit chevron grows by 16 / 12,
 * about 1.33, and a 24-unit folder shrinks by 16 / 24, about 0.67, without any change to the path
 * data.
 */
const SIZE_16 = { width: '16', height: '16' };

/**
 * The shaft runs from x 2.63 to 11.38 at y 7. The relative move then goes back to 7.88, 3.5, and
 * the head is drawn through the tip at 11.38, 7 down to 7.88, 10.5. Changing the shaft's length
 * therefore moves the head with it.
 */
export const ArrowRightGlyph = lineIcon(14, 'M2.63 7h8.75m-3.5-3.5 3.5 3.5-3.5 3.5');
export const ChevronRightGlyph = lineIcon(12, CHEVRON_RIGHT_12, SIZE_16);
/**
 * A lowercase m at the start of a path counts as absolute, so this begins at 3, 8.33, turns at
 * 6.33, 11.67 and ends at 13, 4.33.
 */
export const CheckGlyph = lineIcon(16, 'm3 8.33 3.33 3.34L13 4.33');
export const DeleteGlyph = lineIcon(
  12,
  'M2 3.25h8m-5.6 0v-.9a.7.7 0 0 1 .7-.7h1.8a.7.7 0 0 1 .7.7v.9m-4.7 0 .43 6.17a1 1 0 0 0 1 .93h3.34a1 1 0 0 0 1-.93l.43-6.17M5 5.5v2.6m2-2.6v2.6',
  BLOCK_FRAME,
);
export const EditGlyph = lineIcon(
  12,
  'M2.05 9.59 2.5 7.6l5.28-5.28a.6.6 0 0 1 .84 0l1.06 1.06a.6.6 0 0 1 0 .84L4.4 9.5l-1.99.45a.3.3 0 0 1-.36-.36m4.7.66h3.5',
  BLOCK_FRAME,
);
/**
 * Kept apart because HistoryGlyph and WikiHistoryIcon draw the same clock in different frames.
 * UiIcon shows HistoryGlyph too, so a change here is seen in three places.
 */
const HISTORY_12 = 'M2.12 4.27a4.25 4.25 0 1 1-.23 2.83m.06-5.15v2.3h2.3M6 3.65V6.1l1.6 1';
export const HistoryGlyph = lineIcon(12, HISTORY_12, BLOCK_FRAME);

export const ArrowRightIcon = withIconAria(ArrowRightGlyph, 'ArrowRightIcon');
export const ChevronRightIcon = withIconAria(ChevronRightGlyph, 'ChevronRightIcon');
export const CheckIcon = withIconAria(CheckGlyph, 'CheckIcon');
export const DeleteIcon = withIconAria(DeleteGlyph, 'DeleteIcon');
export const EditIcon = withIconAria(EditGlyph, 'EditIcon');
export const HistoryIcon = withIconAria(HistoryGlyph, 'HistoryIcon');

export const ActivityIcon = withIconAria(
  lineIcon(
    14,
    'M1.46 7h2.3a.3.3 0 0 0 .28-.19L5.4 3.18a.29.29 0 0 1 .56.02l2.08 7.6a.29.29 0 0 0 .56.02l1.36-3.63a.3.3 0 0 1 .28-.19h2.3',
  ),
  'ActivityIcon',
);

/**
 * Assembled from `drawing` and `shape` because it passes a fixed colour of its own. The bars are
 * filled outlines: end caps of radius .55 make them 1.1 thick, and the diagonal's offset of .78
 * each way gives the same thickness, as .78 × 1.414 is about 1.1.
 */
export const ArrowUpRightIcon = withIconAria(
  drawing(
    { ...square(12), ...BLOCK_FRAME },
    shape(
      'm2.86 8.36 5.5-5.5a.55.55 0 0 1 .78.78l-5.5 5.5a.55.55 0 0 1-.78-.78M4.25 2.7h4.5a.55.55 0 0 1 .55.55v4.5a.55.55 0 0 1-1.1 0V3.8H4.25a.55.55 0 0 1 0-1.1',
      '#5252FF',
    ),
  ),
  'ArrowUpRightIcon',
);

export const ChevronDownIcon = withIconAria(lineIcon(14, CHEVRON_DOWN_14), 'ChevronDownIcon');

export const ConnectAgentIcon = withIconAria(
  lineIcon(
    16,
    'M6 2v3.33M10 2v3.33m-6.33 0h8.66v2A3.67 3.67 0 0 1 8.67 11H7.33a3.67 3.67 0 0 1-3.66-3.67zM8 11v3',
  ),
  'ConnectAgentIcon',
);

/**
 * The icon tests rely on this one keeping a height of 12, a view box of 0 0 12 12 and a block
 * display when a caller sets other props.
 */
export const CopyIcon = withIconAria(
  lineIcon(
    12,
    'M5.35 4.25h3.8a1.1 1.1 0 0 1 1.1 1.1v3.8a1.1 1.1 0 0 1-1.1 1.1h-3.8a1.1 1.1 0 0 1-1.1-1.1v-3.8a1.1 1.1 0 0 1 1.1-1.1M2.5 7.75h-.05a.7.7 0 0 1-.7-.7v-4.2a1.1 1.1 0 0 1 1.1-1.1h4.2a.7.7 0 0 1 .7.7v.05',
    BLOCK_FRAME,
  ),
  'CopyIcon',
);

/**
 * The view box is 14 wide in a 16 by 16 frame. By SVG's default fitting the scale is the smaller
 * of 16 / 14 and 16 / 16, so the page is drawn at its own size and centred with 1 unit free on
 * either side.
 */
export const DocumentIcon = withIconAria(lineIcon(16, DOCUMENT_16, { viewBox: '0 0 14 16' }), 'DocumentIcon');

export const DownloadIcon = withIconAria(
  lineIcon(
    12,
    'M6 1.75V7.5M3.5 5.15 6 7.65l2.5-2.5m-6.75 2.6v1.5a1 1 0 0 0 1 1h6.5a1 1 0 0 0 1-1v-1.5',
    BLOCK_FRAME,
  ),
  'DownloadIcon',
);

/**
 * Each rounded panel ends on the point where it began, so the relative move to the next one counts
 * from that start: 2.5, 1.5, then 9.5, 1.5, then 9.5, 6.5, then 2.5, 9.5. Changing one panel so
 * that it no longer closes shifts those after it.
 */
const board = lineIcon(
  14,
  'M2.5 1.5h2a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1h-2a1 1 0 0 1-1-1v-4a1 1 0 0 1 1-1m7 0h2a1 1 0 0 1 1 1v1a1 1 0 0 1-1 1h-2a1 1 0 0 1-1-1v-1a1 1 0 0 1 1-1m0 5h2a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1h-2a1 1 0 0 1-1-1v-4a1 1 0 0 1 1-1m-7 3h2a1 1 0 0 1 1 1v1a1 1 0 0 1-1 1h-2a1 1 0 0 1-1-1v-1a1 1 0 0 1 1-1',
);
export const ExperienceBoardIcon = withIconAria(board, 'ExperienceBoardIcon');
export const WikiBoardIcon = withIconAria(board, 'WikiBoardIcon');

/**
 * The same arrangement of four panels on a 12-unit grid, with its own path: the panels are 3 units
 * wide with .8 corners, where `board` has 4 and 1. Edits to `board` do not carry over.
 */
export const WikiConflictBoardIcon = withIconAria(
  lineIcon(
    12,
    'M2.3 1.5h1.4a.8.8 0 0 1 .8.8v3.4a.8.8 0 0 1-.8.8H2.3a.8.8 0 0 1-.8-.8V2.3a.8.8 0 0 1 .8-.8m6 0h1.4a.8.8 0 0 1 .8.8v.4a.8.8 0 0 1-.8.8H8.3a.8.8 0 0 1-.8-.8v-.4a.8.8 0 0 1 .8-.8m0 4h1.4a.8.8 0 0 1 .8.8v3.4a.8.8 0 0 1-.8.8H8.3a.8.8 0 0 1-.8-.8V6.3a.8.8 0 0 1 .8-.8m-6 3h1.4a.8.8 0 0 1 .8.8v.4a.8.8 0 0 1-.8.8H2.3a.8.8 0 0 1-.8-.8v-.4a.8.8 0 0 1 .8-.8',
    BLOCK_FRAME,
  ),
  'WikiConflictBoardIcon',
);

/**
 * The open box is one filled contour that runs along the outside and returns along the inside. The
 * outer corner radius of 1.55 less the inner one of .45 gives walls 1.1 thick, so both radii must
 * change together.
 */
export const ExportIcon = withIconAria(
  solidIcon(
    12,
    'M10.3 7v2.25a1.55 1.55 0 0 1-1.55 1.55h-6A1.55 1.55 0 0 1 1.2 9.25v-6A1.55 1.55 0 0 1 2.75 1.7H5a.55.55 0 0 1 0 1.1H2.75a.45.45 0 0 0-.45.45v6a.45.45 0 0 0 .45.45h6a.45.45 0 0 0 .45-.45V7a.55.55 0 0 1 1.1 0M5.36 5.86l4.5-4.5a.55.55 0 0 1 .78.78l-4.5 4.5a.55.55 0 0 1-.78-.78M7.15 1.2h3.1a.55.55 0 0 1 .55.55v3.1a.55.55 0 0 1-1.1 0V2.3H7.15a.55.55 0 0 1 0-1.1',
    BLOCK_FRAME,
  ),
  'ExportIcon',
);

export const FileInputIcon = withIconAria(
  lineIcon(
    14,
    'M2.63 4.67V2.92a1.17 1.17 0 0 1 1.16-1.17h4.38l3.21 3.21v6.12a1.17 1.17 0 0 1-1.17 1.17H3.79a1.17 1.17 0 0 1-1.16-1.17v-.58m5.54-8.75v2.63a.6.6 0 0 0 .58.58h2.63M1.46 7.58h5.83M5.25 5.54l2.04 2.04-2.04 2.05',
  ),
  'FileInputIcon',
);

/**
 * Drawn on a 10-unit grid and shown at 12, so lengths grow by 1.2.
 */
export const FileLinkIcon = withIconAria(
  solidIcon(
    10,
    'M2.5.83h3.33a.4.4 0 0 1 .3.12l2.5 2.5a.4.4 0 0 1 .13.3v4.17A1.26 1.26 0 0 1 7.5 9.18h-5a1.26 1.26 0 0 1-1.26-1.26V2.08A1.26 1.26 0 0 1 2.5.83m0 7.49h5a.4.4 0 0 0 .41-.4V3.93L5.66 1.68H2.5a.4.4 0 0 0-.41.4v5.84a.4.4 0 0 0 .41.4m3.76-7.07v2.08h2.07a.43.43 0 0 1 0 .85H6.25a.84.84 0 0 1-.84-.85V1.25a.43.43 0 0 1 .85 0M4.54 5.76h-.71a.5.5 0 0 0-.49.49v.08a.5.5 0 0 0 .49.5h.71a.43.43 0 0 1 0 .85h-.71a1.34 1.34 0 0 1-1.34-1.35v-.08a1.34 1.34 0 0 1 1.34-1.34h.71a.43.43 0 0 1 0 .85m.92-.85h.71a1.34 1.34 0 0 1 1.34 1.34v.08a1.34 1.34 0 0 1-1.34 1.35h-.71a.43.43 0 0 1 0-.85h.71a.5.5 0 0 0 .49-.5v-.08a.5.5 0 0 0-.49-.49h-.71a.43.43 0 0 1 0-.85',
    { width: '12', height: '12' },
  ),
  'FileLinkIcon',
);

/**
 * The three lines share the centre x 7: 2.33 + 4.67, 4.08 + 2.92 and 5.83 + 1.17. A new length
 * needs a new start to stay centred.
 */
export const FilterIcon = withIconAria(
  lineIcon(14, 'M2.33 3.5h9.34M4.08 7h5.84M5.83 10.5h2.34'),
  'FilterIcon',
);
export const FolderIcon = withIconAria(solidIcon(24, FOLDER_24, SIZE_16), 'FolderIcon');

export const FolderOpenIcon = withIconAria(
  solidIcon(
    24,
    'M1.85 18.6V7A3.05 3.05 0 0 1 4.9 3.95h3.91a2 2 0 0 1 1.62.78l1.58 2.02h4.79a3.05 3.05 0 0 1 3.05 3.05v1.4a1.05 1.05 0 0 1-2.1 0V9.8a.95.95 0 0 0-.95-.95h-4.81a2 2 0 0 1-1.62-.78L8.79 6.05H4.9a.95.95 0 0 0-.95.95v11.6a1.05 1.05 0 0 1-2.1 0m.92-1.36 2.2-5.54a2.45 2.45 0 0 1 2.28-1.55h13.11a2.45 2.45 0 0 1 2.29 3.33l-1.88 4.87a2.65 2.65 0 0 1-2.47 1.7H4.67a2.05 2.05 0 0 1-1.9-2.81m16.04.36 1.88-4.87a.35.35 0 0 0-.33-.48H7.25a.4.4 0 0 0-.33.22l-2.17 5.48H18.3a.6.6 0 0 0 .51-.35',
    SIZE_16,
  ),
  'FolderOpenIcon',
);

/**
 * The box is the same path data as in ExportIcon, and only the arrow differs, so a change to one
 * box has to be repeated in the other to keep the pair alike.
 */
export const ImportIcon = withIconAria(
  solidIcon(
    12,
    'M10.3 7v2.25a1.55 1.55 0 0 1-1.55 1.55h-6A1.55 1.55 0 0 1 1.2 9.25v-6A1.55 1.55 0 0 1 2.75 1.7H5a.55.55 0 0 1 0 1.1H2.75a.45.45 0 0 0-.45.45v6a.45.45 0 0 0 .45.45h6a.45.45 0 0 0 .45-.45V7a.55.55 0 0 1 1.1 0m.34-4.86-4.5 4.5a.55.55 0 0 1-.78-.78l4.5-4.5a.55.55 0 0 1 .78.78M6.3 3.15V5.7h2.55a.55.55 0 0 1 0 1.1h-3.1a.55.55 0 0 1-.55-.55v-3.1a.55.55 0 0 1 1.1 0',
    BLOCK_FRAME,
  ),
  'ImportIcon',
);

/**
 * The dot of the i is a subpath of zero length, at 7, 4.55. SVG paints such a subpath only when
 * the stroke has round or square caps, so the dot would vanish with butt caps.
 */
export const InfoIcon = withIconAria(
  lineIcon(14, 'M7 1.75a5.25 5.25 0 0 1 0 10.5 5.25 5.25 0 0 1 0-10.5m0 4.9v2.92m0-5.02z'),
  'InfoIcon',
);

export const LinkIcon = withIconAria(
  lineIcon(
    14,
    'M4.28 6.42 2.83 7.87a2.3 2.3 0 0 0 0 3.21l.09.09a2.3 2.3 0 0 0 3.21 0l1.45-1.45M6.42 4.28l1.45-1.45a2.3 2.3 0 0 1 3.21 0l.09.09a2.3 2.3 0 0 1 0 3.21L9.72 7.58M5.35 8.65l3.3-3.3',
  ),
  'LinkIcon',
);

export const LockIcon = withIconAria(
  lineIcon(
    14,
    'M4.2 6.13h5.6a1.3 1.3 0 0 1 1.28 1.28v3.38a1.3 1.3 0 0 1-1.28 1.29H4.2a1.3 1.3 0 0 1-1.28-1.29V7.41A1.3 1.3 0 0 1 4.2 6.13m.47 0V4.2A2.33 2.33 0 0 1 7 1.87 2.33 2.33 0 0 1 9.33 4.2v1.93',
  ),
  'LockIcon',
);

export const MoreIcon = withIconAria(solidIcon(16, MORE_16), 'MoreIcon');

export const MousePointerIcon = withIconAria(
  lineIcon(
    14,
    'm4.05 3.15 6.52 2.41a.58.58 0 0 1 .03 1.08L7.82 7.82 6.64 10.6a.58.58 0 0 1-1.08-.03L3.15 4.05a.7.7 0 0 1 .9-.9',
  ),
  'MousePointerIcon',
);

export const PlusIcon = withIconAria(lineIcon(14, 'M7 2.92v8.16M2.92 7h8.16'), 'PlusIcon');

export const RefreshIcon = withIconAria(lineIcon(14, REFRESH_14), 'RefreshIcon');

export const RestoreIcon = withIconAria(
  lineIcon(
    14,
    'M4.96 2.33 2.33 4.96l2.63 2.62M2.33 4.96h6.19a3.15 3.15 0 0 1 3.15 3.15 3.15 3.15 0 0 1-3.15 3.15H5.54',
  ),
  'RestoreIcon',
);

export const ScanSearchIcon = withIconAria(
  lineIcon(
    14,
    'M2.04 4.67V3.21a1.17 1.17 0 0 1 1.17-1.17h1.46m4.66 0h1.46a1.17 1.17 0 0 1 1.17 1.17v1.46m0 4.66v1.46a1.17 1.17 0 0 1-1.17 1.17H9.33m-4.66 0H3.21a1.17 1.17 0 0 1-1.17-1.17V9.33m4.61-4.78a2.1 2.1 0 0 1 0 4.2 2.1 2.1 0 0 1 0-4.2m1.63 3.73L9.8 9.8',
  ),
  'ScanSearchIcon',
);

export const SearchIcon = withIconAria(lineIcon(14, SEARCH_14), 'SearchIcon');

/**
 * Each line is interrupted where its knob sits instead of running through the circle. The upper
 * one stops at x 7.29 and resumes at 10.79, while the knob spans about 7.41 to 10.67. Moving a
 * knob means moving the gap as well.
 */
export const SettingsIcon = withIconAria(
  lineIcon(
    14,
    'M2.04 4.08h5.25m3.5 0h1.17M9.04 2.45a1.63 1.63 0 0 1 0 3.27 1.63 1.63 0 0 1 0-3.27m-7 7.47h1.17m3.5 0h5.25m-7-1.64a1.63 1.63 0 0 1 0 3.27 1.63 1.63 0 0 1 0-3.27',
  ),
  'SettingsIcon',
);

export const UploadIcon = withIconAria(
  lineIcon(
    14,
    'M7 9.04V2.33M4.08 5.08 7 2.16l2.92 2.92M2.04 9.04v1.75a1.17 1.17 0 0 0 1.17 1.17h7.58a1.17 1.17 0 0 0 1.17-1.17V9.04',
  ),
  'UploadIcon',
);

/**
 * The head is made of two half circles, from y 2.04 to 6.94 and back, because SVG drops an arc
 * whose start and end are the same point.
 */
export const UserIcon = withIconAria(
  lineIcon(
    14,
    'M7 2.04a2.45 2.45 0 0 1 0 4.9 2.45 2.45 0 0 1 0-4.9m-4.37 9.92v-.58a2.63 2.63 0 0 1 2.62-2.63h3.5a2.63 2.63 0 0 1 2.63 2.63v.58',
  ),
  'UserIcon',
);

export const WikiBookIcon = withIconAria(
  lineIcon(
    16,
    'M8 5.07 6.82 3.88a2.3 2.3 0 0 0-1.65-.68h-2.5a.67.67 0 0 0-.67.67v7.33a.67.67 0 0 0 .67.67h2.5a2.3 2.3 0 0 1 1.65.68L8 13.73l1.18-1.18a2.3 2.3 0 0 1 1.65-.68h2.5a.67.67 0 0 0 .67-.67V3.87a.67.67 0 0 0-.67-.67h-2.5a2.3 2.3 0 0 0-1.65.68zm0 0v8.66',
    BLOCK_FRAME,
  ),
  'WikiBookIcon',
);

/**
 * This view box is not quite square, so the tighter side sets the scale: 14 / 12.928 is about
 * 1.083 and 14 / 12.867 about 1.088, and the width decides.
 */
export const WikiDiscussIcon = withIconAria(
  lineIcon(
    14,
    'M4.73 3.33V2.8a1.2 1.2 0 0 1 1.18-1.19h4.46a1.2 1.2 0 0 1 1.19 1.19V9a.16.16 0 0 1-.27.12L9.46 7.53h-.22M2.53 5.27h3.65a1.2 1.2 0 0 1 1.18 1.18v1.94a1.2 1.2 0 0 1-1.18 1.18H3.55l-1.94 1.7a.16.16 0 0 1-.27-.12v-4.7a1.2 1.2 0 0 1 1.19-1.18',
    { viewBox: '0 0 12.928 12.867' },
  ),
  'WikiDiscussIcon',
);

export const WikiEditIcon = withIconAria(
  solidIcon(
    14,
    'm1.81 11.05.52-2.31a.6.6 0 0 1 .16-.3l6.16-6.15a1.3 1.3 0 0 1 1.84 0l1.22 1.22a1.3 1.3 0 0 1 0 1.84l-6.15 6.16a.6.6 0 0 1-.3.16l-2.31.52a.95.95 0 0 1-1.14-1.14m3.02-.51 6.03-6.04a.1.1 0 0 0 0-.14L9.64 3.14a.1.1 0 0 0-.14 0L3.46 9.17l-.39 1.76zm3.05.82h4.08a.6.6 0 0 1 0 1.2H7.88a.6.6 0 0 1 0-1.2',
  ),
  'WikiEditIcon',
);

export const WikiHistoryIcon = withIconAria(lineIcon(12, HISTORY_12), 'WikiHistoryIcon');

/**
 * The outer circle of radius 5.85 and the inner one of 4.65 leave a ring 1.2 thick. They are drawn
 * in opposite directions, which is what keeps the middle empty under the default nonzero fill
 * rule; with equal sweep flags the disc would fill up and hide the tick.
 */
export const WikiSuccessIcon = withIconAria(
  solidIcon(
    14,
    'M7 1.15a5.85 5.85 0 0 1 0 11.7 5.85 5.85 0 0 1 0-11.7m0 1.2a4.65 4.65 0 0 0 0 9.3 4.65 4.65 0 0 0 0-9.3m-2.03 4.4 1.3 1.3L9 4.97a.6.6 0 0 1 .9.79L6.75 9.32a.6.6 0 0 1-.87.03L4.13 7.6a.6.6 0 0 1 .84-.85',
  ),
  'WikiSuccessIcon',
);

/**
 * As a filled shape, the dot of the exclamation mark needs an area, so two half circles of radius
 * .6 draw it at y 9.8. The zero-length trick of InfoIcon works for strokes only.
 */
export const WikiWarningIcon = withIconAria(
  solidIcon(
    14,
    'm8.53 3.2 3.7 6.42a1.77 1.77 0 0 1-1.53 2.65H3.3a1.77 1.77 0 0 1-1.53-2.65l3.7-6.42a1.77 1.77 0 0 1 3.06 0M3.3 11.07h7.4a.57.57 0 0 0 .49-.85L7.49 3.8a.57.57 0 0 0-.98 0l-3.7 6.42a.57.57 0 0 0 .49.85m4.3-5.35v2.21a.6.6 0 0 1-1.2 0V5.72a.6.6 0 0 1 1.2 0m0 4.08za.6.6 0 0 1-1.2 0V9.8a.6.6 0 0 1 1.2 0',
    BLOCK_FRAME,
  ),
  'WikiWarningIcon',
);
