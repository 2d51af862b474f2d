import { useMemo } from 'react';
import { resolveTextAnnotation } from '../../annotations/text-anchor';
import { useAnnotationHighlights } from '../../annotations/use-annotation-highlights';
import { useRangeSelection } from '../../paged/use-range-selection';
import type { EmitSelection, ViewerAnnotation } from '../../viewer-selection';
import { describeWordSelection, type WordViewMode } from './word-selection';

/** Paints the annotations on a rendered document and reports what is selected in it. */
export function useWordInteraction(
  root: HTMLElement | undefined,
  viewMode: WordViewMode,
  annotations: readonly ViewerAnnotation[],
  emitSelection: EmitSelection | undefined,
): void {
  const rootRef = useMemo(() => ({ current: root ?? null }), [root]);
  useAnnotationHighlights({ annotations, rootRef, resolveRange: resolveTextAnnotation });
  useRangeSelection(root, emitSelection, (range) => describeWordSelection(range, viewMode));
}
