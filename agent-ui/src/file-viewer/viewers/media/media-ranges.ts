/** In seconds. */
export interface TimeRange {
  start: number;
  end: number;
}

/** Returns the ranges sorted, without empty ones, and with those that overlap or touch joined. */
export function mergeMediaRanges(ranges: readonly TimeRange[]): TimeRange[] {
  const sorted = ranges
    .map(({ start, end }) => ({ start: Math.min(start, end), end: Math.max(start, end) }))
    .filter(({ start, end }) => end > start)
    .sort((a, b) => a.start - b.start);
  const merged: TimeRange[] = [];
  for (const range of sorted) {
    const last = merged.at(-1);
    if (last && range.start <= last.end) last.end = Math.max(last.end, range.end);
    else merged.push(range);
  }
  return merged;
}
