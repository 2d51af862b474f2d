import { buildTextIndex, type PresentationData, type TextIndexEntry } from '@aiden0z/pptx-renderer';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { centerInView } from '../../annotations/center-in-view';
import { createMatcher } from '../../annotations/find-matches';
import { useDomHits, usePaintedHits } from '../../annotations/use-dom-search';
import { useSearchHandle } from '../../annotations/use-search-handle';
import type { ViewerHandle } from '../../viewer-handle';
import type { ContentViewerProps } from '../../viewer-props';

interface SlideSearchOptions {
  viewport: HTMLElement | null;
  /** The paging and zooming, registered together with the search. */
  pagedHandle: ViewerHandle | null;
  goTo(slide: number): void;
}

/** Searches the texts of all slides, of which only those near the viewport are drawn. */
export function useSlideSearch(
  { prepared: presentation, registerHandle, onViewerStateChange }: ContentViewerProps<PresentationData>,
  { viewport, pagedHandle, goTo }: SlideSearchOptions,
): void {
  const [query, setQuery] = useState('');
  const isSearching = query !== '';
  const texts = useMemo(() => (isSearching ? buildTextIndex(presentation) : []), [presentation, isSearching]);
  const slides = useMemo(() => findOnSlides(texts, query), [texts, query]);
  const handle = useMemo(
    () => ({
      ...pagedHandle,
      getText: () =>
        buildTextIndex(presentation)
          .map(({ text }) => text)
          .join('\n'),
    }),
    [pagedHandle, presentation],
  );
  const total = slides.length;
  const index = useSearchHandle({
    query,
    setQuery,
    total,
    partial: false,
    handle,
    registerHandle,
    onViewerStateChange,
  });
  const slide = slides[index];

  const viewportRef = useMemo(() => ({ current: viewport }), [viewport]);
  const drawn = useDomHits(viewportRef, query);
  const current = useMemo(() => {
    const element = viewport?.querySelector(`[data-file-viewer-slide-index="${slide}"]`);
    const onSlide = drawn.ranges.filter(({ startContainer }) => element?.contains(startContainer));
    // Texts of the master come first. They are drawn, but aren't searched.
    return onSlide.at(index - slides.lastIndexOf(slide!) - 1);
  }, [viewport, drawn, slides, slide, index]);
  usePaintedHits(viewportRef, drawn, current);

  const hitKey = slide === undefined ? undefined : `${index}:${query}`;
  const hasScrolledToText = useRef(false);
  const showSlide = useEffectEvent(() => {
    hasScrolledToText.current = false;
    goTo(slide! + 1);
  });
  useEffect(() => {
    if (hitKey) showSlide();
  }, [hitKey]);
  // The text can be scrolled to once its slide is drawn. When that is drawn again, the reader is elsewhere.
  const isDrawn = current !== undefined;
  const showText = useEffectEvent(() => {
    if (!hasScrolledToText.current) centerInView(viewport!, current!.getBoundingClientRect());
    hasScrolledToText.current = true;
  });
  useEffect(() => {
    if (hitKey && isDrawn) showText();
  }, [hitKey, isDrawn]);
}

/** Returns the index of its slide for each match, in the order of the slides. */
function findOnSlides(texts: readonly TextIndexEntry[], query: string): number[] {
  const findIn = createMatcher(query);
  return texts.flatMap(({ slideIndex, text }) => findIn(text).map(() => slideIndex));
}
