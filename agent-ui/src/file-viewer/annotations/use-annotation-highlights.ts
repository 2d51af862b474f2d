/*
 * Draws annotations as CSS highlights for as long as the component is mounted. The effect resolves
 * the annotations to ranges and paints them, then watches the content and replaces the whole
 * painting after a change. `erase` holds the function that removes the current painting, for the
 * next repaint or the cleanup.
 */
import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { ViewerAnnotation } from '../viewer-selection';
import { annotationFillColor, readAnnotationTheme } from './annotation-theme';
import { nextPainterId, paintHighlights, supportsHighlights } from './named-highlights';
import { observeContent } from './observe-content';

interface AnnotationHighlightOptions {
  annotations: readonly ViewerAnnotation[];
  /**
   * One annotation may have several ranges. Null, undefined and an empty array draw nothing.
   */
  resolveRange(root: HTMLElement, annotation: ViewerAnnotation): Range | Range[] | null | undefined;
  rootRef: RefObject<HTMLElement | null>;
  /** Increase it after replacing the root or its whole content. */
  rootVersion?: number;
}

const REPAINT_DELAY_MS = 16;

/** Paints the host's annotations over the text, and again whenever the text changes. */
export function useAnnotationHighlights({
  annotations,
  resolveRange,
  rootRef,
  rootVersion = 0,
}: AnnotationHighlightOptions): void {
  const [painterId] = useState(nextPainterId);

  // As an effect event it calls the latest `resolveRange`, so a new function on each render does
  // not restart the effect.
  const paint = useEffectEvent((root: HTMLElement) => {
    const theme = readAnnotationTheme(root);
    const highlights = annotations.map((annotation, index) => ({
      name: `agentic-file-viewer-annotation-${painterId}-${index}`,
      ranges: [resolveRange(root, annotation) ?? []].flat(),
      style: `background-color: ${annotationFillColor(annotation.color, theme)}; color: inherit;`,
    }));
    return paintHighlights(
      root,
      'data-annotation-overlay',
      highlights.filter(({ ranges }) => ranges.length > 0),
    );
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the element behind the ref
  useEffect(() => {
    const root = rootRef.current;
    if (!root || annotations.length === 0 || !supportsHighlights(root)) return;
    let erase = paint(root);
    const stopObserving = observeContent(root, REPAINT_DELAY_MS, () => {
      // Must come before painting: both paintings can use the same names, and erasing deletes by
      // name, so a later call would remove the new highlights.
      erase();
      erase = paint(root);
    });
    return () => {
      // Stopping also cancels a pending repaint, which would otherwise paint again after the last
      // erase.
      stopObserving();
      erase();
    };
  }, [annotations, rootRef, rootVersion]);
}
