import { clamp } from '@ui-base/numbers/clamp';
import { isPlainObject } from '@ui-base/records/plain-object';
import type { SelectionRect } from '../../viewer-selection';

/** All coordinates are fractions of the picture's width and height. */
export interface Point {
  x: number;
  y: number;
}

export interface RectRegion extends SelectionRect {
  kind: 'rect';
}

export type Region = RectRegion | { kind: 'polygon'; points: Point[] };

export interface PictureSize {
  width: number;
  height: number;
}

/** A smaller drag is taken for a click. */
const MIN_REGION_SIDE = 0.002;

/** The box of the picture itself, which is centred in its element with the aspect ratio kept. */
export function pictureBox(box: SelectionRect, picture: PictureSize): SelectionRect {
  if (Math.min(box.width, box.height, picture.width, picture.height) <= 0) return box;
  const scale = Math.min(box.width / picture.width, box.height / picture.height);
  const width = picture.width * scale;
  const height = picture.height * scale;
  return { x: box.x + (box.width - width) / 2, y: box.y + (box.height - height) / 2, width, height };
}

/** Returns nothing for a position outside the picture. */
export function pointIn(box: SelectionRect, clientX: number, clientY: number): Point | undefined {
  const x = (clientX - box.x) / box.width;
  const y = (clientY - box.y) / box.height;
  return x >= 0 && x <= 1 && y >= 0 && y <= 1 ? { x, y } : undefined;
}

export function regionBetween(start: Point, end: Point): RectRegion {
  return {
    kind: 'rect',
    x: Math.min(start.x, end.x),
    y: Math.min(start.y, end.y),
    width: Math.abs(end.x - start.x),
    height: Math.abs(end.y - start.y),
  };
}

export function isLargeEnough({ width, height }: RectRegion): boolean {
  return width >= MIN_REGION_SIDE && height >= MIN_REGION_SIDE;
}

export function regionOnScreen(region: RectRegion, box: SelectionRect): SelectionRect {
  return {
    x: box.x + region.x * box.width,
    y: box.y + region.y * box.height,
    width: region.width * box.width,
    height: region.height * box.height,
  };
}

/** Reads the regions of an annotation's anchor, cut off at the picture's edges. */
export function regionsOfAnchor(anchor: unknown): Region[] {
  const regions: unknown[] = isPlainObject(anchor) && Array.isArray(anchor.regions) ? anchor.regions : [];
  return regions.filter(isPlainObject).map((region) => {
    if (region.kind === 'polygon') {
      return { kind: 'polygon', points: Array.isArray(region.points) ? region.points.map(toPoint) : [] };
    }
    const { x, y } = toPoint(region);
    const width = Math.min(fraction(region.width), 1 - x);
    const height = Math.min(fraction(region.height), 1 - y);
    return { kind: 'rect', x, y, width, height };
  });
}

/** Accepts both `[x, y]` and `{ x, y }`. */
function toPoint(point: unknown): Point {
  if (Array.isArray(point)) return { x: fraction(point[0]), y: fraction(point[1]) };
  return isPlainObject(point) ? { x: fraction(point.x), y: fraction(point.y) } : { x: 0, y: 0 };
}

function fraction(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? clamp(value, 0, 1) : 0;
}
