import {
  type PresentationData,
  searchPresentation,
  type TextBounds,
  type TextSearchResult,
} from '@aiden0z/pptx-renderer';
import { collapseWhiteSpace } from '@shared/collapse-white-space';
import { elementOf, rangeClientRects } from '../../annotations/dom-text';
import type { SelectionRect, ViewerSelection } from '../../viewer-selection';

interface Point {
  x: number;
  y: number;
}

const SLIDE_MARKER = 'data-file-viewer-slide-index';

/** Describes selected text with the shape that holds it. A selection across slides is removed. */
export function describeSlideSelection(range: Range, presentation: PresentationData): ViewerSelection | null {
  const slide = slideAround(range.startContainer);
  const endSlide = slideAround(range.endContainer);
  const text = collapseWhiteSpace(range.toString());
  if (!slide || !text) return null;
  if (endSlide && endSlide !== slide) {
    document.getSelection()?.removeAllRanges();
    return null;
  }
  const slideIndex = Number(slide.getAttribute(SLIDE_MARKER));
  const rects = rangeClientRects(range);
  const centre = centreInSlideUnits(rects, slide, presentation);
  const [match] = searchPresentation(presentation, text, { snippetRadius: 0 })
    .filter((result) => result.slideIndex === slideIndex)
    .sort((a, b) => (centre ? distance(centre, a.bounds) - distance(centre, b.bounds) : 0));
  return {
    fileType: 'powerpoint',
    viewMode: 'preview',
    anchor: rects.length > 0 ? { rects } : undefined,
    payload: {
      type: 'text',
      text,
      slideNumber: slideIndex + 1,
      ...(match && describeShape(match, presentation)),
    },
  };
}

const slideAround = (node: Node) => elementOf(node)?.closest(`[${SLIDE_MARKER}]`);

function centreInSlideUnits(rects: SelectionRect[], slide: Element, { width }: PresentationData) {
  const box = slide.getBoundingClientRect();
  if (rects.length === 0 || box.width < 1) return undefined;
  const mean = (value: (rect: SelectionRect) => number) =>
    rects.reduce((sum, rect) => sum + value(rect), 0) / rects.length;
  const unitsPerPixel = width / box.width;
  return {
    x: (mean((rect) => rect.x + rect.width / 2) - box.x) * unitsPerPixel,
    y: (mean((rect) => rect.y + rect.height / 2) - box.y) * unitsPerPixel,
  };
}

function distance(point: Point, { x, y, w, h }: TextBounds): number {
  return Math.hypot(Math.max(x - point.x, 0, point.x - x - w), Math.max(y - point.y, 0, point.y - y - h));
}

function describeShape(match: TextSearchResult, presentation: PresentationData) {
  const slide = presentation.slides[match.slideIndex];
  const { x, y, w, h } = match.bounds;
  return {
    shape: { text: match.text, kind: match.textKind },
    bounds: { x, y, w, h },
    source: {
      part: slide?.slidePath || `ppt/slides/slide${match.slideIndex + 1}.xml`,
      shapeId: match.nodeId,
      shapeName: slide?.nodes.find((node) => node.id === match.nodeId)?.name || undefined,
      ...(match.textKind === 'table-cell' && { row: match.rowIndex, col: match.cellIndex }),
    },
  };
}
