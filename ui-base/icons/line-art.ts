import type { ComponentType } from 'react';
import { drawing, type IconProps } from './drawing';

/** Stroke widths by view box size, chosen so that all icons have the same weight on screen. */
export const LINE_WIDTHS = { 12: 1.1, 14: 1.2, 16: 1.4 };

type Box = keyof typeof LINE_WIDTHS;

/* @__NO_SIDE_EFFECTS__ */
export const square = (size: number): IconProps => ({
  width: `${size}`,
  height: `${size}`,
  viewBox: `0 0 ${size} ${size}`,
});

/** Without `width`, the lines inherit the icon's stroke width. */
/* @__NO_SIDE_EFFECTS__ */
export const lines = (path: string, width?: number): string =>
  `<path d="${path}" stroke="currentColor"${width ? ` stroke-width="${width}"` : ''} stroke-linecap="round" stroke-linejoin="round"/>`;

/* @__NO_SIDE_EFFECTS__ */
export const shape = (path: string, color = 'currentColor', opacity = 1): string =>
  `<path d="${path}" fill="${color}"${opacity < 1 ? ` opacity="${opacity}"` : ''}/>`;

/** Creates a stroked icon. */
/* @__NO_SIDE_EFFECTS__ */
export function lineIcon(box: Box, path: string, frame?: IconProps): ComponentType<IconProps> {
  return drawing({ ...square(box), ...frame }, lines(path, LINE_WIDTHS[box]));
}

/** Creates a filled icon, including one whose shapes are outlined strokes. */
/* @__NO_SIDE_EFFECTS__ */
export function solidIcon(box: number, path: string, frame?: IconProps): ComponentType<IconProps> {
  return drawing({ ...square(box), ...frame }, shape(path));
}
