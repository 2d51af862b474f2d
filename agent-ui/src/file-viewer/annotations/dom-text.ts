/*
 * Converts between DOM ranges and character offsets, in both directions and for two kinds of
 * offsets: those in the text index of a root, and those in a source text, which elements tie to
 * the DOM through `data-source-start`. The conversions build their indexes afresh on each call, so
 * a result fits the DOM as it was at that moment. The other functions measure ranges and turn
 * offsets into lines and columns.
 */
import {
  buildTextIndex,
  locate,
  offsetInIndex,
  offsetsInIndex,
  offsetsOf,
  rangeBetween,
  rangeInIndex,
  type SourceRange,
} from '@agent-ui/text-offsets/text-index';
import type { SelectionRect } from '../viewer-selection';

export interface TextPosition {
  /** Counted from 1, like the column. */
  line: number;
  column: number;
  offset: number;
}

export function rangeFromTextOffsets(root: Element, start: number, end: number): Range | undefined {
  return rangeInIndex(buildTextIndex(root), start, end);
}

/** Resolves offsets of the source text through the elements that declare their `data-source-start`. */
export function rangeFromSourceOffsets(root: Element, start: number, end: number): Range | undefined {
  if (end <= start) return undefined;
  const elements = [...root.querySelectorAll('[data-source-start]')];
  // An end offset is exclusive, so the character before it picks the element. With `abcdef`
  // starting at 0 and `gh` at 7, the range 3 to 6 looks up character 5 and ends in the first
  // element, while 3 to 7 looks up character 6, which lies in neither, and gives undefined.
  const locateInSource = (offset: number, side: 'start' | 'end') => {
    const character = side === 'start' ? offset : offset - 1;
    // This relies on starts that ascend in document order.
    const element = elements.findLast((candidate) => sourceStart(candidate) <= character);
    if (!element || character >= sourceStart(element) + element.textContent.length) return undefined;
    return locate(buildTextIndex(element), offset - sourceStart(element), side);
  };
  return rangeBetween(locateInSource(start, 'start'), locateInSource(end, 'end'));
}

export function textOffsetsOfRange(root: Element, range: Range): SourceRange | undefined {
  return offsetsInIndex(buildTextIndex(root), range);
}

export function sourceOffsetsOfRange(root: Element, range: Range): SourceRange | undefined {
  return offsetsOf(range, (boundary) => {
    const element = elementOf(boundary.node)?.closest('[data-source-start]');
    if (!element || !root.contains(element)) return undefined;
    // NaN carries a missing offset, or an attribute that is not a number, to the finite check
    // below.
    const offset = sourceStart(element) + (offsetInIndex(buildTextIndex(element), boundary) ?? Number.NaN);
    return Number.isFinite(offset) ? offset : undefined;
  });
}

export function boxOfRange(range: Range): DOMRect {
  // Content that the browser has skipped is laid out to measure an element, but not to measure a range.
  elementOf(range.startContainer)?.getBoundingClientRect();
  return range.getBoundingClientRect();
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

function sourceStart(element: Element): number {
  return Number(element.getAttribute('data-source-start'));
}
