import { buildTextIndex, rangeInIndex } from '@agent-ui/text-offsets/text-index';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { centerInView } from './center-in-view';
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

const SEARCH_DELAY_MS = 32;
const NO_HITS = { query: '', ranges: [] as Range[] };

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
  const [painterId] = useState(nextPainterId);
  const [query, setQuery] = useState('');
  const [hits, setHits] = useState(NO_HITS);
  const index = useSearchHandle({
    query,
    setQuery,
    total: hits.ranges.length,
    partial,
    onViewerStateChange,
    registerHandle,
  });
  const current = hits.ranges[index];

  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the element behind the ref
  useLayoutEffect(() => {
    const root = rootRef.current;
    if (!root || !query) return setHits(NO_HITS);
    const search = () => setHits({ query, ranges: findRanges(root, query) });
    search();
    return observeContent(root, SEARCH_DELAY_MS, search);
  }, [query, rootRef, rootVersion]);

  useEffect(() => {
    const root = rootRef.current;
    if (!root || !current || !supportsHighlights(root)) return;
    return paintHighlights(root, 'data-search-overlay', [
      { name: `agentic-file-viewer-search-${painterId}-all`, ranges: hits.ranges, style: HIT_STYLE },
      {
        name: `agentic-file-viewer-search-${painterId}-current`,
        ranges: [current],
        style: CURRENT_HIT_STYLE,
      },
    ]);
  }, [hits, current, painterId, rootRef]);

  // Searching again after the content changed must not pull the reader back to the current hit.
  const currentKey = current && `${index}:${hits.query}`;
  const reveal = useEffectEvent(() => {
    if (current && scrollContainerRef.current)
      centerInView(scrollContainerRef.current, current.getBoundingClientRect());
  });
  useEffect(() => {
    if (currentKey) reveal();
  }, [currentKey]);
}

function findRanges(root: Element, query: string): Range[] {
  const index = buildTextIndex(root);
  return createMatcher(query)(index.text).flatMap(({ start, end }) => rangeInIndex(index, start, end) ?? []);
}
