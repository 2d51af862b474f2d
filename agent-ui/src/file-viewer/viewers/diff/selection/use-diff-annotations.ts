/*
 * Shows annotations in a diff in two ways: text is highlighted through DOM ranges, while empty
 * lines, for which `diffAnchorRanges` yields no range, are returned as row colours for the caller
 * to paint.
 */
import { useMemo } from 'react';
import { annotationFillColor, readAnnotationTheme } from '../../../annotations/annotation-theme';
import { useAnnotationHighlights } from '../../../annotations/use-annotation-highlights';
import type { ContentViewerProps } from '../../../viewer-props';
import type { ViewerAnnotation } from '../../../viewer-selection';
import type { DiffDocument, DiffSide } from '../patch/diff-document';
import { diffAnchorRanges } from './diff-anchor-ranges';
import { resolveDiffAnchor } from './resolve-diff-anchor';

/** The row colours of annotated empty lines, which have no text to highlight, by line id. */
export type EmptyLineFills = ReadonlyMap<string, { side?: DiffSide; color: string }>;

export function useDiffAnnotations(
  root: HTMLElement | null,
  { prepared: diff, annotations, theme }: ContentViewerProps<DiffDocument>,
): EmptyLineFills {
  // Keeps the ref object the same across renders until the root element itself changes.
  const rootRef = useMemo(() => ({ current: root }), [root]);
  const resolveRange = (element: HTMLElement, annotation: ViewerAnnotation) =>
    diffAnchorRanges(diff, element, annotation);
  // The version differs between dark and other themes, so a switch reaches the hook as a changed
  // root.
  useAnnotationHighlights({ annotations, resolveRange, rootRef, rootVersion: theme === 'dark' ? 1 : 0 });

  // Keyed by line id alone, so where annotations overlap on an empty line, the later one sets the
  // colour.
  return new Map(
    annotations.flatMap(({ anchor, color }) => {
      const resolved = resolveDiffAnchor(diff, anchor);
      if (resolved?.anchor.kind !== 'lines') return [];
      const fill = annotationFillColor(color, readAnnotationTheme(root));
      return resolved.slices
        .filter(({ line }) => !line.text)
        .map(({ line, side }) => [line.id, { side, color: fill }]);
    }),
  );
}
