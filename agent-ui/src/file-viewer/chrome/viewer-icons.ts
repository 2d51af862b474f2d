/*
 * Defines the viewer's icons as stroke paths on a shared 24 by 24 grid, each built once when the
 * module loads. Small icons use the default size, while the two for the error and unsupported
 * messages are 48 pixels wide with a thinner line.
 */
import { drawing, withIconAria } from '@ui-base/icons/drawing';
import { lines } from '@ui-base/icons/line-art';

/**
 * A circle of radius 6.5 around 10.5, 10.5 and a handle. Paths appended to it must start with an
 * absolute `M`, as the zoom icons do with bars from 8 to 13 through the centre.
 */
const LENS = 'M4 10.5a6.5 6.5 0 1 0 13 0 6.5 6.5 0 0 0-13 0M15.5 15.5 20 20';

export const SearchIcon = icon('SearchIcon', LENS);
export const ZoomOutIcon = icon('ZoomOutIcon', `${LENS}M8 10.5h5`);
export const ZoomInIcon = icon('ZoomInIcon', `${LENS}M8 10.5h5M10.5 8v5`);
export const ChevronDownIcon = icon('ChevronDownIcon', 'm6 9 6 6 6-6');
/**
 * Also serves as the previous-page arrow, which differs only by a class name.
 */
export const ChevronRightIcon = icon('ChevronRightIcon', 'm9 6 6 6-6 6');
export const CloseIcon = icon('CloseIcon', 'm6 6 12 12M18 6 6 18');
export const FitPageIcon = icon('FitPageIcon', 'M4 3h16M4 21h16M12 7v10M9 10l3-3 3 3M9 14l3 3 3-3');
export const FitWidthIcon = icon('FitWidthIcon', 'M3 4v16M21 4v16M7 12h10M10 9l-3 3 3 3M14 9l3 3-3 3');
export const ResetIcon = icon('ResetIcon', 'M4.5 14a8 8 0 1 0 1.6-7.4L4 9M4 4v5h5');
export const DownloadIcon = icon('DownloadIcon', 'M12 4v11M7.5 10.5 12 15l4.5-4.5M4 15v5h16v-5');
export const ExpandIcon = icon('ExpandIcon', 'M14 4h6v6M20 4l-6.5 6.5M10 20H4v-6M4 20l6.5-6.5');
export const ShrinkIcon = icon('ShrinkIcon', 'M20 10h-6V4M14 10l6.5-6.5M4 14h6v6M10 14l-6.5 6.5');
export const EyeIcon = icon(
  'EyeIcon',
  'M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12M9.5 12a2.5 2.5 0 1 0 5 0 2.5 2.5 0 0 0-5 0',
);
export const CodeIcon = icon('CodeIcon', 'm8 7-5 5 5 5M16 7l5 5-5 5');
export const ErrorIcon = icon(
  'ErrorIcon',
  'M3 12a9 9 0 1 0 18 0 9 9 0 0 0-18 0M12 7.5V13M12 16.2v.3',
  48,
  0.75,
);
export const UnsupportedIcon = icon(
  'UnsupportedIcon',
  'M14 3H5v18h14V8zM14 3v5h5M12 10.5v4M12 17.2v.3',
  48,
  0.75,
);

/**
 * Must stay a function declaration: the constants above call it during loading, before a `const`
 * at this place would be initialised.
 */
function icon(name: string, path: string, size = 14, strokeWidth = 2.1) {
  return withIconAria(
    drawing({ width: size, height: size, viewBox: '0 0 24 24' }, lines(path, strokeWidth)),
    name,
  );
}
