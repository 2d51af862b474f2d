/*
 * Searches each line separately, so a match never spans a line break and its offsets count from
 * the line's start.
 */
import { createMatcher } from '../../annotations/find-matches';

/** A search match within one line. */
export interface LineHit {
  lineIndex: number;
  start: number;
  end: number;
}

export function findLineMatches(lines: readonly string[], query: string): LineHit[] {
  // Without a query there are no hits, and no matcher is built.
  if (!query) return [];
  const findIn = createMatcher(query);
  return lines.flatMap((line, lineIndex) =>
    findIn(line).map(({ start, end }) => ({ lineIndex, start, end })),
  );
}
