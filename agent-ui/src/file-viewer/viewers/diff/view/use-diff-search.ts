/*
 * Connects the toolbar's search with the diff. The query is run over the whole document,
 * `useSearchHandle` picks the current match, and an effect reveals it. The matches are also
 * grouped by line, so that a row can find its own without a scan of the full list.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useMemo, useState } from 'react';
import { useSearchHandle } from '../../../annotations/use-search-handle';
import type { ContentViewerProps } from '../../../viewer-props';
import type { DiffDocument, Span } from '../patch/diff-document';
import { sourceLineIndexAt } from '../patch/source-lines';
import { searchDiff } from './search-diff';

export interface DiffHits {
  /** The matches of each line, by the offset at which the line ends. */
  byLineEnd: ReadonlyMap<number, Span[]>;
  current: Span | undefined;
}

/** Offers the search to the toolbar, and calls `reveal` for each match that becomes the current one, and for a line. */
export function useDiffSearch(
  viewer: ContentViewerProps<DiffDocument>,
  reveal: (match: Span) => void,
): DiffHits {
  const { prepared: diff, registerHandle, onViewerStateChange } = viewer;
  const revealLatest = useStableCallback(reveal);
  const handle = useMemo(
    () => ({
      getText: () => diff.rawText,
      showLine(line: number) {
        // Line numbers count from 1. A number outside the patch finds no line and does nothing.
        const source = diff.sourceLines[line - 1];
        if (source) revealLatest(source);
      },
    }),
    [diff, revealLatest],
  );
  const [query, setQuery] = useState('');
  const { matches, partial } = useMemo(() => searchDiff(diff, query), [diff, query]);
  const total = matches.length;
  const current =
    matches[
      useSearchHandle({ query, setQuery, total, partial, handle, registerHandle, onViewerStateChange })
    ];

  // The memoised matches keep their identity until the diff or the query changes, so other renders
  // don't make `current` look new.
  useEffect(() => {
    if (current) revealLatest(current);
  }, [current, revealLatest]);

  const byLineEnd = useMemo(() => groupByLineEnd(diff, matches), [diff, matches]);
  return { byLineEnd, current };
}

/**
 * A match belongs to the line in which it starts. If a line ends at offset 20, matches that start
 * at 3 and 8 both go under key 20, in their ascending order.
 */
function groupByLineEnd({ sourceLines }: DiffDocument, matches: Span[]): Map<number, Span[]> {
  const groups = new Map<number, Span[]>();
  for (const match of matches) {
    const { end } = sourceLines[sourceLineIndexAt(sourceLines, match.start)]!;
    groups.set(end, [...(groups.get(end) ?? []), match]);
  }
  return groups;
}
