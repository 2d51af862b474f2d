/**
 * Holds the interface's stroked icons as path data for one shared SVG component. Each exported
 * icon passes its props on and adds its path after them, so a caller chooses the size but not the
 * shape. The strokes take the text colour of the surrounding element, and nothing is filled. The
 * icons are hidden from screen readers, so a button with nothing but an icon needs its own label.
 */
interface IconProps {
  size?: number;
}

/** A stroked icon on a 24-unit grid. Small sizes get a slightly thicker stroke. */
function LineIcon({ size = 18, path }: IconProps & { path: string }) {
  // The stroke width is in grid units and shrinks with the icon: at size 14, 2.1 units come to
  // about 1.2 pixels, where 1.9 would give 1.1. At 18 the width is 1.9 units, or about 1.4 pixels.
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={size < 18 ? 2.1 : 1.9}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={path} />
    </svg>
  );
}

/**
 * Four tiles within 4 to 20 on both axes, with gaps of 2 units between them. Changing one tile's
 * edge means moving its neighbour's as well.
 */
export const WorkspaceIcon = (props: IconProps) => (
  <LineIcon {...props} path="M4 4h7v9H4zM13 4h7v5h-7zM13 11h7v9h-7zM4 15h7v5H4z" />
);
export const ActivityIcon = (props: IconProps) => <LineIcon {...props} path="M3 12h4l3-8 4 16 3-8h4" />;
export const AgentIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M7 8h10a3 3 0 0 1 3 3v6a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3v-6a3 3 0 0 1 3-3zM12 8V4M9 13v2M15 13v2M2 13v3M22 13v3"
  />
);
export const SettingsIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M12 15a3 3 0 1 0 0-6 3 3 0 0 0 0 6zM10.3 3.6h3.4l.5 2.5 1.9 1.1 2.4-.8 1.7 2.9-1.9 1.7v2l1.9 1.7-1.7 2.9-2.4-.8-1.9 1.1-.5 2.5h-3.4l-.5-2.5-1.9-1.1-2.4.8-1.7-2.9L5.7 13v-2L3.8 9.3l1.7-2.9 2.4.8 1.9-1.1z"
  />
);
export const DownloadIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 4v11M7.5 11l4.5 4.5L16.5 11M5 20h14" />
);
/**
 * A clockwise arc of radius 8 around the centre, left open at the upper right for the arrowhead,
 * whose corner is at 20, 8.5.
 */
export const RestartIcon = (props: IconProps) => (
  <LineIcon {...props} path="M20 12a8 8 0 1 1-2.5-5.8M20 4v4.5h-4.5" />
);
/**
 * The dot of the "i" is a line of 0.01 units. Its round caps widen it to a dot as thick as the
 * stroke, so it depends on strokeLinecap in LineIcon.
 */
export const InfoIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM12 11v5.5M12 7.5v.01" />
);
/**
 * With no fill, the front sheet can't cover the one behind. The back sheet is therefore drawn as
 * its left and top edges alone, which stop before they would cross the front one.
 */
export const CopyIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M10 8h8a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-8a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2zM4 15V6a2 2 0 0 1 2-2h9"
  />
);
export const CheckIcon = (props: IconProps) => <LineIcon {...props} path="M5 12.5l4.5 4.5L19 7" />;
export const OpenLinkIcon = (props: IconProps) => (
  <LineIcon {...props} path="M14 4h6v6M20 4l-9 9M18 14v4a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h4" />
);
export const ChevronIcon = (props: IconProps) => <LineIcon {...props} path="M9 5l7 7-7 7" />;
/**
 * Two arcs with arrowheads, each the other turned by 180 degrees around 12, 12: the corner at 20,
 * 8.2 matches the one at 4, 15.8. Keep that symmetry when changing either half.
 */
export const RefreshIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M4 10.5A8.2 8.2 0 0 1 19 7.6M20 3.5v4.7h-4.7M20 13.5A8.2 8.2 0 0 1 5 16.4M4 20.5v-4.7h4.7"
  />
);
export const FolderIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M3 17.5v-11A1.5 1.5 0 0 1 4.5 5h4.6l2.4 3h8A1.5 1.5 0 0 1 21 9.5v8a1.5 1.5 0 0 1-1.5 1.5h-15A1.5 1.5 0 0 1 3 17.5z"
  />
);
/**
 * The arrow points down and the bars shorten from 8 to 5.5 to 3 units.
 */
export const SortDescendingIcon = (props: IconProps) => (
  <LineIcon {...props} path="M7 5v14M3.5 15.5L7 19l3.5-3.5M13 6h8M13 12h5.5M13 18h3" />
);
/**
 * The counterpart of SortDescendingIcon: the arrow points up and the same bar lengths run from 3
 * to 8.
 */
export const SortAscendingIcon = (props: IconProps) => (
  <LineIcon {...props} path="M7 19V5M3.5 8.5L7 5l3.5 3.5M13 6h3M13 12h5.5M13 18h8" />
);
export const DesktopIcon = (props: IconProps) => <LineIcon {...props} path="M3 5h18v11H3zM12 16v4M8 20h8" />;
/**
 * Each dot sits at half the height of its box: 7.5 between 4 and 11, and 16.5 between 13 and 20.
 */
export const ServerIcon = (props: IconProps) => (
  <LineIcon {...props} path="M4 4h16v7H4zM4 13h16v7H4zM8 7.5v.01M8 16.5v.01" />
);
/**
 * The lens has its centre at 11, 11 and radius 7. The handle starts at 16, 16, about 7.07 units
 * away, so it meets the rim without entering the lens.
 */
export const SearchIcon = (props: IconProps) => (
  <LineIcon {...props} path="M11 18a7 7 0 1 0 0-14 7 7 0 0 0 0 14zM16 16l4.5 4.5" />
);
export const BackIcon = (props: IconProps) => <LineIcon {...props} path="M19 12H5M11 6l-6 6 6 6" />;
export const BookIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M12 6.5C10.5 5 8 4.5 4 4.5v14c4 0 6.5.5 8 2 1.5-1.5 4-2 8-2v-14c-4 0-6.5.5-8 2zM12 6.5v14"
  />
);
export const BuildingIcon = (props: IconProps) => (
  <LineIcon {...props} path="M7 21V3h10v18zM7 11H3v10h18V11h-4M10.5 7h3M10.5 10.5h3M10.5 14h3M10.5 17.5h3" />
);
export const CloudIcon = (props: IconProps) => (
  <LineIcon {...props} path="M7 19a5 5 0 0 1-.7-9.95 6 6 0 0 1 11.6 1A4.5 4.5 0 0 1 17.5 19z" />
);
/**
 * The ring that other round icons repeat in their own paths. It takes two half arcs from 12, 21 to
 * 12, 3 and back, because SVG draws nothing for an arc that ends where it starts.
 */
export const CircleIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18z" />
);
export const CircleCheckIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM8 12.5l2.8 2.8L16 9.5" />
);
export const CircleCrossIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM9 9l6 6M15 9l-6 6" />
);
export const EyeIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12zM12 15a3 3 0 1 0 0-6 3 3 0 0 0 0 6z"
  />
);
/**
 * Has the same outline as EyeIcon, so the eye doesn't shift when one replaces the other. The pupil
 * gives way to the slash.
 */
export const EyeOffIcon = (props: IconProps) => (
  <LineIcon {...props} path="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12zM4 4l16 16" />
);
export const KeyIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M7.5 20a4.5 4.5 0 1 0 0-9 4.5 4.5 0 0 0 0 9zM10.7 12.3L20 3M17 6l3 3M14 9l2.5 2.5"
  />
);
/**
 * The top ellipse is closed, while the two curves at 12 and 18 are front halves alone, since the
 * back edges of a solid cylinder would be hidden.
 */
export const LibraryIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M4 6c0-1.7 3.6-3 8-3s8 1.3 8 3-3.6 3-8 3-8-1.3-8-3zM4 6v12c0 1.7 3.6 3 8 3s8-1.3 8-3V6M4 12c0 1.7 3.6 3 8 3s8-1.3 8-3"
  />
);
/**
 * The shoulders are half an ellipse 15 units wide and 6 high. They peak at 14.5, which leaves 2.5
 * units below the head.
 */
export const PersonIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 12a4 4 0 1 0 0-8 4 4 0 0 0 0 8zM4.5 20.5a7.5 6 0 0 1 15 0" />
);
export const PlusIcon = (props: IconProps) => <LineIcon {...props} path="M12 5v14M5 12h14" />;
/**
 * The square runs from 9.5 to 14.5 on both axes, which centres it in the ring.
 */
export const StopIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM9.5 9.5h5v5h-5z" />
);
export const UploadIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 16V4M7 9l5-5 5 5M4 16v4h16v-4" />
);
export const GlobeIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM3 12h18M12 3c5 5 5 13 0 18M12 3c-5 5-5 13 0 18"
  />
);
/**
 * The curve ends at 9, 18, on the rim of the lower circle with centre 6, 18 and radius 3. Moving
 * that circle means moving the curve's end too.
 */
export const BranchIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M6 3v12M6 21a3 3 0 1 0 0-6 3 3 0 0 0 0 6zM18 9a3 3 0 1 0 0-6 3 3 0 0 0 0 6zM18 9a9 9 0 0 1-9 9"
  />
);
export const FileIcon = (props: IconProps) => <LineIcon {...props} path="M6 3h8l5 5v13H6zM14 3v5h5" />;
/**
 * Repeats the outline of FileIcon and adds a downward arrow, so a change to the page shape belongs
 * in both.
 */
export const RemoteFileIcon = (props: IconProps) => (
  <LineIcon {...props} path="M6 3h8l5 5v13H6zM14 3v5h5M12.5 11v6M10 14.5l2.5 2.5 2.5-2.5" />
);
export const LinkIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M10 14a4 4 0 0 0 6 0l3-3a4.2 4.2 0 0 0-6-6l-1 1M14 10a4 4 0 0 0-6 0l-3 3a4.2 4.2 0 0 0 6 6l1-1"
  />
);
export const ClockIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM12 7v5l3 2" />
);
export const TrashIcon = (props: IconProps) => (
  <LineIcon {...props} path="M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13M10 11v5M14 11v5" />
);
export const CloseIcon = (props: IconProps) => <LineIcon {...props} path="M6 6l12 12M18 6L6 18" />;
export const FolderOpenIcon = (props: IconProps) => (
  <LineIcon {...props} path="M3 19V5h6l2 3h8v3M3 19l3-8h16l-3 8z" />
);
export const WarningIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 3.5L2.5 20h19zM12 10v4.5M12 17.3v.01" />
);
export const HelpIcon = (props: IconProps) => (
  <LineIcon
    {...props}
    path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM9.5 9.5a2.5 2.5 0 1 1 3.6 2.2c-.7.4-1.1.9-1.1 1.8M12 16.8v.01"
  />
);
export const CircleMinusIcon = (props: IconProps) => (
  <LineIcon {...props} path="M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM8.5 12h7" />
);
export const PauseIcon = (props: IconProps) => <LineIcon {...props} path="M8.5 5v14M15.5 5v14" />;
/**
 * Each dot is an arc of radius 0.8 whose ends lie 0.01 apart, since an arc with equal ends would
 * vanish. Starting at 11.2 puts the centres at 12, the middle of the grid.
 */
export const MoreIcon = (props: IconProps) => (
  <LineIcon {...props} path="M5 11.2a.8.8 0 1 0 .01 0zM12 11.2a.8.8 0 1 0 .01 0zM19 11.2a.8.8 0 1 0 .01 0z" />
);
export const BulbIcon = (props: IconProps) => (
  <LineIcon {...props} path="M9 17.5c0-3-3-4-3-8.5a6 6 0 0 1 12 0c0 4.5-3 5.5-3 8.5zM10 21h4" />
);
export const ReportIcon = (props: IconProps) => (
  <LineIcon {...props} path="M5 3h14v18H5zM9 8h6M9 12h6M9 16h3" />
);
