import { clamp } from '@ui-base/numbers/clamp';

export interface SplitLimits {
  minWidth: number;
  maxWidth: number;
  /** The least that the other pane keeps. */
  minFlexibleWidth: number;
}

export interface SplitBounds {
  lower: number;
  upper: number;
}

const GUTTER = 1;
const COMPACT_PERCENT = 35;

/** Returns how narrow and how wide the fixed pane may be. A `hostWidth` of 0 means not measured yet. */
export function splitBounds(
  { minWidth, maxWidth, minFlexibleWidth }: SplitLimits,
  hostWidth: number,
): SplitBounds {
  if (!hostWidth) return { lower: minWidth, upper: maxWidth };
  const isCompact = hostWidth < minWidth + minFlexibleWidth + GUTTER;
  const lower = isCompact ? Math.min(minWidth, Math.floor((hostWidth * COMPACT_PERCENT) / 100)) : minWidth;
  const flexible = isCompact ? Math.min(minFlexibleWidth, hostWidth / 2) : minFlexibleWidth;
  return { lower, upper: Math.max(lower, Math.min(maxWidth, hostWidth - GUTTER - flexible)) };
}

export const clampWidth = (width: number, { lower, upper }: SplitBounds): number =>
  Math.round(clamp(width, lower, upper));
