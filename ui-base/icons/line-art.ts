import type { ComponentType } from 'react';
import { drawing, type IconProps } from './drawing';

/** By the size of the box that an icon is drawn in: on the screen they all have the same weight. */
export const LINE_WIDTHS = { 12: 1.1, 14: 1.2, 16: 1.4 };

type Box = keyof typeof LINE_WIDTHS;

/* @__NO_SIDE_EFFECTS__ */
export const square = (size: number): IconProps => ({
  width: `${size}`,
  height: `${size}`,
  viewBox: `0 0 ${size} ${size}`,
});

/** Without a width of their own, lines take the one that the icon's user sets. */
/* @__NO_SIDE_EFFECTS__ */
export const lines = (path: string, width?: number): string =>
  `<path d="${path}" stroke="currentColor"${width ? ` stroke-width="${width}"` : ''} stroke-linecap="round" stroke-linejoin="round"/>`;

/* @__NO_SIDE_EFFECTS__ */
export const shape = (path: string, color = 'currentColor', opacity = 1): string =>
  `<path d="${path}" fill="${color}"${opacity < 1 ? ` opacity="${opacity}"` : ''}/>`;

/** An icon of lines. */
/* @__NO_SIDE_EFFECTS__ */
export function lineIcon(box: Box, path: string, frame?: IconProps): ComponentType<IconProps> {
  return drawing({ ...square(box), ...frame }, lines(path, LINE_WIDTHS[box]));
}

/** An icon of areas, also where these are the outlines of lines. */
/* @__NO_SIDE_EFFECTS__ */
export function solidIcon(box: number, path: string, frame?: IconProps): ComponentType<IconProps> {
  return drawing({ ...square(box), ...frame }, shape(path));
}
