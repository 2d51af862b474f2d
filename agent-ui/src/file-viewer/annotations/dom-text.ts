import type { SelectionRect } from '../viewer-selection';

/** A span of text in UTF-16 code units; `end` is exclusive. */
export interface SourceRange {
  start: number;
  end: number;
}

/** The text of an element, and the span of each text node in it. */
export interface TextIndex {
  entries: (SourceRange & { node: Text })[];
  text: string;
}

export interface TextPosition {
  /** Counted from 1, like the column. */
  line: number;
  column: number;
  offset: number;
}

interface Boundary {
  node: Node;
  offset: number;
}

const NOT_TEXT = "[aria-hidden='true'], [data-annotation-overlay], style, script";

/** Leaves out what the reader doesn't see as text, such as line numbers and overlays. */
export function buildTextIndex(root: Element): TextIndex {
  const index: TextIndex = { entries: [], text: '' };
  const visit = (parent: Element) => {
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      if (node instanceof Text) {
        index.entries.push({ node, start: index.text.length, end: index.text.length + node.length });
        index.text += node.data;
      } else if (node instanceof Element && !node.matches(NOT_TEXT)) {
        visit(node);
      }
    }
  };
  visit(root);
  return index;
}

export function rangeFromTextOffsets(root: Element, start: number, end: number): Range | undefined {
  return rangeInIndex(buildTextIndex(root), start, end);
}

/** Like `rangeFromTextOffsets`, for callers that resolve many ranges against one index. */
export function rangeInIndex(index: TextIndex, start: number, end: number): Range | undefined {
  return end > start ? rangeBetween(locate(index, start, 'start'), locate(index, end, 'end')) : undefined;
}

/** Resolves offsets of the source text through the elements that declare their `data-source-start`. */
export function rangeFromSourceOffsets(root: Element, start: number, end: number): Range | undefined {
  if (end <= start) return undefined;
  const elements = [...root.querySelectorAll('[data-source-start]')];
  const locateInSource = (offset: number, side: 'start' | 'end') => {
    const character = side === 'start' ? offset : offset - 1;
    const element = elements.findLast((candidate) => sourceStart(candidate) <= character);
    if (!element || character >= sourceStart(element) + element.textContent.length) return undefined;
    return locate(buildTextIndex(element), offset - sourceStart(element), side);
  };
  return rangeBetween(locateInSource(start, 'start'), locateInSource(end, 'end'));
}

export function textOffsetsOfRange(root: Element, range: Range): SourceRange | undefined {
  const index = buildTextIndex(root);
  return offsetsOf(range, (boundary) => offsetInIndex(index, boundary));
}

export function sourceOffsetsOfRange(root: Element, range: Range): SourceRange | undefined {
  return offsetsOf(range, (boundary) => {
    const element = elementOf(boundary.node)?.closest('[data-source-start]');
    if (!element || !root.contains(element)) return undefined;
    const offset = sourceStart(element) + (offsetInIndex(buildTextIndex(element), boundary) ?? Number.NaN);
    return Number.isFinite(offset) ? offset : undefined;
  });
}

export function rangeClientRects(range: Range): SelectionRect[] {
  return plainRects(range.getClientRects());
}

export function plainRects(rects: Iterable<DOMRect>): SelectionRect[] {
  return Array.from(rects, ({ x, y, width, height }) => ({ x, y, width, height }));
}

export function textPosition(text: string, offset: number): TextPosition {
  const lines = text.slice(0, Math.max(0, offset)).split('\n');
  return { line: lines.length, column: lines.at(-1)!.length + 1, offset };
}

/** The node itself if it is an element, else its parent. */
export function elementOf(node: Node): Element | null {
  return node instanceof Element ? node : node.parentElement;
}

/** A boundary between two nodes belongs to the later one at a range's start, and to the earlier at its end. */
function locate({ entries }: TextIndex, offset: number, side: 'start' | 'end'): Boundary | undefined {
  let low = 0;
  let high = entries.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    const { end } = entries[middle]!;
    if (side === 'start' ? offset < end : offset <= end) high = middle;
    else low = middle + 1;
  }
  const entry = entries[low];
  return (
    entry && { node: entry.node, offset: Math.min(entry.node.length, Math.max(0, offset - entry.start)) }
  );
}

function rangeBetween(start: Boundary | undefined, end: Boundary | undefined): Range | undefined {
  if (!start || !end) return undefined;
  const range = document.createRange();
  range.setStart(start.node, start.offset);
  range.setEnd(end.node, end.offset);
  return range;
}

function offsetsOf(
  range: Range,
  measure: (boundary: Boundary) => number | undefined,
): SourceRange | undefined {
  const start = measure({ node: range.startContainer, offset: range.startOffset });
  const end = measure({ node: range.endContainer, offset: range.endOffset });
  return start === undefined || end === undefined ? undefined : { start, end };
}

function offsetInIndex({ entries, text }: TextIndex, boundary: Boundary): number | undefined {
  if (boundary.node instanceof Text) {
    const entry = entries.find(({ node }) => node === boundary.node);
    return entry && entry.start + boundary.offset;
  }
  const point = rangeBetween(boundary, boundary)!;
  return entries.find(({ node }) => point.comparePoint(node, 0) >= 0)?.start ?? text.length;
}

function sourceStart(element: Element): number {
  return Number(element.getAttribute('data-source-start'));
}
