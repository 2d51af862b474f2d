import type { SourceRange } from '@agent-ui/text-offsets/text-index';
import { escapePattern } from '@ui-base/text/escape-pattern';

/**
 * Returns a function that finds the occurrences of `query`, ignoring case and without overlaps.
 * It doesn't lower-case the text, which changes the length of some characters and so the offsets.
 */
export function createMatcher(query: string): (text: string) => SourceRange[] {
  if (!query) return () => [];
  const pattern = new RegExp(escapePattern(query), 'giu');
  return (text) =>
    Array.from(text.matchAll(pattern), (match) => ({
      start: match.index,
      end: match.index + match[0].length,
    }));
}
