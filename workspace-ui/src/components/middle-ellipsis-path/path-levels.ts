/** Rendered widths of a path's pieces, in pixels. */
export interface PathWidths {
  protocol: number;
  levels: readonly number[];
  ellipsis: number;
}

// Rounded widths may add up to a little more than the room there is.
const TOLERANCE = 1;

/**
 * Returns how many levels the ellipsis replaces, starting at the second level or, with `fromEnd`, at the last
 * but one. Where collapsing from the start isn't enough, it replaces the first level and the protocol, too.
 */
export function collapsedLevelCount(widths: PathWidths, available: number, fromEnd: boolean): number {
  const { protocol, levels, ellipsis } = widths;
  const last = levels.length - 1;
  const most = Math.max(0, fromEnd ? last : last - 1);
  let width = levels.reduce((sum, level) => sum + level, protocol);
  let collapsed = 0;
  while (width > available + TOLERANCE && collapsed < most) {
    if (collapsed === 0) width += ellipsis;
    collapsed++;
    width -= levels[fromEnd ? last - collapsed : collapsed] ?? 0;
  }
  const isTooLong = width > available + TOLERANCE && collapsed > 0;
  return isTooLong ? last : collapsed;
}

/** Returns the levels before and after the ellipsis. */
export function splitLevels<T>(levels: readonly T[], collapsed: number, fromEnd: boolean): [T[], T[]] {
  return fromEnd
    ? [levels.slice(0, levels.length - 1 - collapsed), levels.slice(-1)]
    : collapsed < levels.length - 1
      ? [levels.slice(0, 1), levels.slice(1 + collapsed)]
      : [[], levels.slice(-1)];
}
