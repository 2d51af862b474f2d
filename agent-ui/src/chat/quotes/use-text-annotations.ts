/*
 * Keeps measured line boxes in step with the text: an effect measures at once, then again on
 * resizes, text mutations, scrolling and font loading.
 */
import { type RefObject, useLayoutEffect, useState } from 'react';
import type { QuoteRange } from './quote-item';
import { type Box, boxesOf } from './text-ranges';

/** Returns the line boxes of each passage, and measures them again whenever the text may have moved. */
export function useTextAnnotations(
  contentRef: RefObject<HTMLElement | null>,
  overlayRef: RefObject<HTMLElement | null>,
  passages: (QuoteRange | undefined)[],
): Box[][] {
  const [boxes, setBoxes] = useState<Box[][]>([]);
  // As a string, an equal list in a new array doesn't restart the effect. JSON turns undefined
  // entries into null, so the boxes keep the indexes of their passages.
  const serialized = JSON.stringify(passages);

  // A layout effect places the boxes before the browser paints.
  useLayoutEffect(() => {
    const content = contentRef.current!;
    const ranges: (QuoteRange | null)[] = JSON.parse(serialized);
    const measure = () => setBoxes(boxesOf(content, ranges, overlayRef.current!.getBoundingClientRect()));
    measure();
    // The measurement above has already emptied old boxes, so without passages there is nothing to
    // watch.
    if (!ranges.some(Boolean)) return;

    const resizes = new ResizeObserver(measure);
    const mutations = new MutationObserver(measure);
    const listeners = new AbortController();
    resizes.observe(content);
    mutations.observe(content, { subtree: true, childList: true, characterData: true });
    // Scroll events of nested elements don't bubble, but they can be captured here.
    content.addEventListener('scroll', measure, { capture: true, passive: true, signal: listeners.signal });
    document.fonts?.addEventListener('loadingdone', measure, { signal: listeners.signal });
    return () => {
      resizes.disconnect();
      mutations.disconnect();
      listeners.abort();
    };
  }, [contentRef, overlayRef, serialized]);

  return boxes;
}
