/*
 * Converts between browser ranges, character offsets in the text layers of pdf.js, and rectangles
 * in page units. A selection is split into one part for each drawn page, with its offsets, text
 * and rectangles. The way back, from offsets to rectangles, also serves the annotations. Both
 * directions count characters with buildTextIndex over the same text layer, so they agree on what
 * an offset means.
 */
import { buildTextIndex } from '@agent-ui/text-offsets/text-index';
import type { PDFViewer } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs';
import { rangeClientRects } from '../../annotations/dom-text';
import type { SelectionRect, ViewerSelection } from '../../viewer-selection';

/** A page that pdf.js has drawn. Its characters are counted in its text layer. */
export interface DrawnPage {
  number: number;
  element: HTMLElement;
  textLayer: HTMLElement | null;
  /** The size in page units. */
  width: number;
  height: number;
}

export function drawnPages(viewer: PDFViewer): DrawnPage[] {
  return [...viewer.container.querySelectorAll<HTMLElement>('.page[data-loaded]')].map((element) => {
    const number = Number(element.dataset.pageNumber);
    // Dividing by the scale makes the size independent of the zoom: 900 pixels at scale 1.5 are
    // 600 units. Page views are counted from 0, page numbers from 1.
    const { width, height, scale } = viewer.getPageView(number - 1).viewport;
    const textLayer = element.querySelector<HTMLElement>('.textLayer');
    return { number, element, textLayer, width: width / scale, height: height / scale };
  });
}

/** Returns one rectangle, in page units, for each run of text between two character offsets. */
export function glyphRects(page: DrawnPage, start: number, end: number): SelectionRect[] {
  if (!page.textLayer) return [];
  const box = page.element.getBoundingClientRect();
  const zoom = box.width / page.width;
  return buildTextIndex(page.textLayer)
    .entries.filter((entry) => entry.start < end && entry.end > start)
    .flatMap((entry) => {
      const run = new Range();
      // Offsets within the node, cut to the part that was asked for. For the offsets 5 to 12, an
      // entry from 8 to 20 gives its characters 0 to 4.
      run.setStart(entry.node, Math.max(start - entry.start, 0));
      run.setEnd(entry.node, Math.min(end, entry.end) - entry.start);
      return rangeClientRects(run);
    })
    .map(({ x, y, width, height }) => ({
      x: (x - box.x) / zoom,
      y: (y - box.y) / zoom,
      width: width / zoom,
      height: height / zoom,
    }));
}

/**
 * Returns null if no text on a drawn page is selected. The anchor's rectangles are screen
 * positions, while those in the payload are in page units.
 */
export function describePdfSelection(range: Range, viewer: PDFViewer): ViewerSelection | null {
  const ranges = drawnPages(viewer).flatMap((page) => selectedOnPage(range, page) ?? []);
  if (ranges.length === 0) return null;
  return {
    fileType: 'pdf',
    viewMode: 'preview',
    anchor: { rects: rangeClientRects(range) },
    payload: { ranges, text: ranges.map(({ text }) => text).join('\n'), type: 'pdf-text' },
  };
}

function selectedOnPage(range: Range, page: DrawnPage) {
  if (!page.textLayer || !range.intersectsNode(page.textLayer)) return undefined;
  const { entries, text } = buildTextIndex(page.textLayer);
  const touched = entries.filter(({ node }) => range.intersectsNode(node));
  const first = touched[0];
  const last = touched.at(-1);
  if (!first || !last) return undefined;
  // A boundary of the range counts characters only if it lies in this text node. Otherwise the
  // node is taken from its beginning, or below to its end.
  const start = first.start + (first.node === range.startContainer ? range.startOffset : 0);
  const end = last.node === range.endContainer ? last.start + range.endOffset : last.end;
  // A range can touch a node without covering a character, as when it ends at offset 0 of the next
  // page's first node. That page is then left out.
  if (start >= end) return undefined;
  return { end, page: page.number, rects: glyphRects(page, start, end), start, text: text.slice(start, end) };
}
