import { clamp } from '@ui-base/numbers/clamp';
import type { Insets, ScrollCommandOptions } from '../scroll-types';

export interface ScrollMetrics {
  offset: number;
  maxOffset: number;
  height: number;
  distanceFromEnd: number;
}

export function scrollMetrics(scroller: HTMLElement | null): ScrollMetrics {
  const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = scroller ?? {};
  const maxOffset = Math.max(scrollHeight - clientHeight, 0);
  const offset = clamp(scrollTop, 0, maxOffset);
  return { offset, maxOffset, height: clientHeight, distanceFromEnd: maxOffset - offset };
}

/** Returns the scroll offset that aligns a row, as far as the scroller can go. */
export function alignedOffset(
  scroller: HTMLElement,
  row: HTMLElement,
  { align = 'auto', offset = 0 }: ScrollCommandOptions,
  insets: Insets = { start: 0, end: 0 },
): number {
  const metrics = scrollMetrics(scroller);
  const { top, bottom } = row.getBoundingClientRect();
  const scrollerTop = scroller.getBoundingClientRect().top + scroller.clientTop;
  const viewportTop = scrollerTop + insets.start;
  const toStart = top - viewportTop;
  const toEnd = bottom - Math.max(scrollerTop + metrics.height - insets.end, viewportTop);
  const isInsideOrCovering = (toStart >= -1 && toEnd <= 1) || (toStart <= 1 && toEnd >= -1);
  const toNearestEdge = toStart < 0 ? toStart : toEnd;
  const correction = {
    auto: isInsideOrCovering ? 0 : toNearestEdge,
    start: toStart - offset,
    end: toEnd + offset,
    center: (toStart + toEnd) / 2 - offset,
  }[align];
  return clamp(metrics.offset + correction, 0, metrics.maxOffset);
}

/** Compares two flat records. Numbers that measure pixels may differ by one. */
export function nearlyEqual<T extends object>(
  a: T | undefined,
  b: T | undefined,
  pixelFields: readonly (keyof T)[],
): boolean {
  if (!a || !b) return a === b;
  return (Object.keys(a) as (keyof T)[]).every((field) =>
    pixelFields.includes(field) ? Math.abs(Number(a[field]) - Number(b[field])) <= 1 : a[field] === b[field],
  );
}
