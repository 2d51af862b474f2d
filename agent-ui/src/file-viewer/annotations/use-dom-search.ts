import { buildTextIndex, rangeInIndex } from '@agent-ui/text-offsets/text-index';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { centerInView } from './center-in-view';
import { boxOfRange } from './dom-text';
import { createMatcher } from './find-matches';
import { nextPainterId, paintHighlights, supportsHighlights } from './named-highlights';
import { observeContent } from './observe-content';
import { type SearchCallbacks, useSearchHandle } from './use-search-handle';

interface DomSearchOptions extends SearchCallbacks {
  partial: boolean;
  rootRef: RefObject<HTMLElement | null>;
  /** Increase it after replacing the root or its whole content. */
  rootVersion?: number;
  scrollContainerRef: RefObject<HTMLElement | null>;
}

export interface DomHits {
  query: string;
  ranges: Range[];
}

const SEARCH_DELAY_MS = 32;
const NO_HITS: DomHits = { query: '', ranges: [] };

const HIT_STYLE =
  'background-color: var(--agentic-file-viewer-search-hit-color, rgb(var(--warning-2))); color: inherit;';
const CURRENT_HIT_STYLE = `
  background-color: var(--agentic-file-viewer-search-current-color, rgb(var(--warning-4)));
  color: inherit;
  text-decoration: underline 2px var(--agentic-file-viewer-search-current-border-color, rgb(var(--warning-6)));`;

/** The toolbar's search for a viewer whose text exists only as rendered content. */
export function useDomSearch({
  onViewerStateChange,
  partial,
  registerHandle,
  rootRef,
  rootVersion = 0,
  scrollContainerRef,
}: DomSearchOptions): void {
  const [query, setQuery] = useState('');
  const hits = useDomHits(rootRef, query, rootVersion);
  const index = useSearchHandle({
    query,
    setQuery,
    total: hits.ranges.length,
    partial,
    onViewerStateChange,
    registerHandle,
  });
  const current = hits.ranges[index];
  usePaintedHits(rootRef, hits, current);

  // Searching again after the content changed must not pull the reader back to the current hit.
  const currentKey = current && `${index}:${hits.query}`;
  const reveal = useEffectEvent(() => {
    if (current && scrollContainerRef.current) centerInView(scrollContainerRef.current, boxOfRange(current));
  });
  useEffect(() => {
    if (currentKey) reveal();
  }, [currentKey]);
}

/** Finds the query in the rendered text, and again whenever that changes. */
export function useDomHits(rootRef: RefObject<HTMLElement | null>, query: string, rootVersion = 0): DomHits {
  const [hits, setHits] = useState(NO_HITS);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the element behind the ref
  useLayoutEffect(() => {
    const root = rootRef.current;
    if (!root || !query) return setHits(NO_HITS);
    const search = () => setHits({ query, ranges: findRanges(root, query) });
    search();
    return observeContent(root, SEARCH_DELAY_MS, search);
  }, [query, rootRef, rootVersion]);
  return hits;
}

export function usePaintedHits(
  rootRef: RefObject<HTMLElement | null>,
  hits: DomHits,
  current: Range | undefined,
): void {
  const [painterId] = useState(nextPainterId);
  useEffect(() => {
    const root = rootRef.current;
    if (!root || hits.ranges.length === 0 || !supportsHighlights(root)) return;
    return paintHighlights(root, 'data-search-overlay', [
      { name: `agentic-file-viewer-search-${painterId}-all`, ranges: hits.ranges, style: HIT_STYLE },
      {
        name: `agentic-file-viewer-search-${painterId}-current`,
        ranges: current ? [current] : [],
        style: CURRENT_HIT_STYLE,
      },
    ]);
  }, [hits, current, painterId, rootRef]);
}

function findRanges(root: Element, query: string): Range[] {
  const index = buildTextIndex(root);
  // The page shows a line feed within a paragraph as a blank.
  const text = index.text.replace(/\s/g, ' ');
  return createMatcher(query)(text).flatMap(({ start, end }) => rangeInIndex(index, start, end) ?? []);
}
