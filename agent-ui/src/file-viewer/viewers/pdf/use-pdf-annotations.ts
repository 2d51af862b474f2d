/*
 * Draws annotations as coloured marks in one overlay for each drawn page, and restores them when
 * pdf.js redraws. An effect paints at once and again after drawing events, and each paint first
 * removes the existing overlays, so marks do not pile up. The marks come from an anchor's
 * rectangles or, failing these, from its character range, which is looked up in the text layer.
 * They are placed in percentages, so they follow a page that is stretched.
 */
import { useEffect } from 'react';
import { annotationColorValue, sanitizeAnnotationColor } from '../../annotations/annotation-theme';
import { useViewerPrefix } from '../../config/use-viewer-config';
import type { SelectionRect, ViewerAnnotation } from '../../viewer-selection';
import { type DrawnPage, drawnPages, glyphRects } from './pdf-page-text';
import type { PdfView } from './pdf-view';

interface PdfAnchor {
  /**
   * Counted from 1, as in pdf.js.
   */
  page: number;
  /** In page units. They take precedence over `glyphRange`. */
  rects?: SelectionRect[];
  /**
   * Character offsets in the page's text layer, with `end` exclusive, counted as in a reported
   * text selection.
   */
  glyphRange?: { start: number; end: number };
}

/** Lays the annotations over the drawn pages. pdf.js empties a page whenever it draws it again. */
export function usePdfAnnotations(view: PdfView | undefined, annotations: readonly ViewerAnnotation[]): void {
  const block = `${useViewerPrefix()}-pdf`;
  useEffect(() => {
    if (!view || annotations.length === 0) return;
    const { viewer } = view;
    const clear = () => {
      for (const overlay of viewer.container.querySelectorAll(`.${block}__annotations`)) overlay.remove();
    };
    const paint = () => {
      clear();
      for (const page of drawnPages(viewer)) page.element.append(createOverlay(block, page, annotations));
    };
    const listening = new AbortController();
    // The text layer may still be missing when a page is reported as drawn. Marks from character
    // ranges can only be placed after the second event.
    for (const name of ['pagerendered', 'textlayerrendered']) {
      viewer.eventBus.on(name, paint, { signal: listening.signal });
    }
    // Pages that are already drawn send no further event, so they are painted now.
    paint();
    return () => {
      listening.abort();
      clear();
    };
  }, [view, annotations, block]);
}

function createOverlay(
  block: string,
  page: DrawnPage,
  annotations: readonly ViewerAnnotation[],
): HTMLElement {
  const overlay = document.createElement('div');
  overlay.className = `${block}__annotations`;
  overlay.ariaHidden = 'true';
  overlay.dataset.annotationOverlay = 'true';
  // A rectangle at x 150 on a page 600 units wide gets `25%`.
  const share = (length: number, whole: number) => `${(100 * length) / whole}%`;
  for (const { anchor, color } of annotations) {
    for (const rect of rectsOnPage(anchor as PdfAnchor | undefined, page)) {
      const mark = overlay.appendChild(document.createElement('div'));
      mark.className = `${block}__annotation`;
      Object.assign(mark.style, {
        left: share(rect.x, page.width),
        top: share(rect.y, page.height),
        width: share(rect.width, page.width),
        height: share(rect.height, page.height),
        backgroundColor: sanitizeAnnotationColor(color, annotationColorValue),
      });
    }
  }
  return overlay;
}

function rectsOnPage(anchor: PdfAnchor | undefined, page: DrawnPage): SelectionRect[] {
  if (anchor?.page !== page.number) return [];
  // Even an empty list takes precedence, and then the annotation has no marks.
  if (Array.isArray(anchor.rects)) return anchor.rects;
  const range = anchor.glyphRange;
  // An empty range is widened to one character so that it can be seen: 7 to 7 becomes 7 to 8.
  return range ? glyphRects(page, range.start, Math.max(range.end, range.start + 1)) : [];
}
