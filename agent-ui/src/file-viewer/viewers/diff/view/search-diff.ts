import { createMatcher } from '../../../annotations/find-matches';
import { type DiffDocument, type DiffEntry, entryLines, type Span } from '../patch/diff-document';
import { DIFF_LIMITS } from '../patch/diff-limits';
import { sourceLinesInSpan } from '../patch/source-lines';

export interface DiffMatches {
  /** Offsets in the patch text, in ascending order. */
  matches: Span[];
  partial: boolean;
}

/** Finds a text, in any case, in the lines of all hunks and in the sections that are shown as source. */
export function searchDiff(diff: DiffDocument, query: string): DiffMatches {
  const matches: Span[] = [];
  if (!query) return { matches, partial: false };
  const findIn = createMatcher(query);
  for (const entry of diff.entries) {
    for (const { text, start } of searchedLines(diff, entry)) {
      for (const found of findIn(text)) {
        if (matches.length === DIFF_LIMITS.searchResults) return { matches, partial: true };
        matches.push({ start: start + found.start, end: start + found.end });
      }
    }
  }
  return { matches, partial: diff.entries.some((entry) => entry.kind === 'binary') };
}

function searchedLines(diff: DiffDocument, entry: DiffEntry): { text: string; start: number }[] {
  if (entry.kind === 'text')
    return entryLines(entry).map(({ text, patchSpan }) => ({ text, start: patchSpan.start }));
  return entry.kind === 'source-only' || entry.kind === 'combined'
    ? sourceLinesInSpan(diff, entry.sourceSpan)
    : [];
}
