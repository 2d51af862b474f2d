import { clamp } from '@ui-base/numbers/clamp';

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

interface Boundary {
  node: Node;
  offset: number;
}

const NOT_TEXT = "[aria-hidden='true'], [data-annotation-overlay], style, script";

/** Leaves out the elements that match `skipped`: by default line numbers, overlays and the like. */
export function buildTextIndex(root: Element, skipped = NOT_TEXT): TextIndex {
  const index: TextIndex = { entries: [], text: '' };
  const visit = (parent: Element) => {
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      if (node instanceof Text) {
        index.entries.push({ node, start: index.text.length, end: index.text.length + node.length });
        index.text += node.data;
      } else if (node instanceof Element && !node.matches(skipped)) {
        visit(node);
      }
    }
  };
  visit(root);
  return index;
}

/** Offsets beyond the text are clamped to its end. */
export function rangeInIndex(index: TextIndex, start: number, end: number): Range | undefined {
  return end > start ? rangeBetween(locate(index, start, 'start'), locate(index, end, 'end')) : undefined;
}

export function offsetsInIndex(index: TextIndex, range: Range): SourceRange | undefined {
  return offsetsOf(range, (boundary) => offsetInIndex(index, boundary));
}

/** A boundary between two nodes belongs to the later one at a range's start, and to the earlier at its end. */
export function locate({ entries }: TextIndex, offset: number, side: 'start' | 'end'): Boundary | undefined {
  let low = 0;
  let high = entries.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    const { end } = entries[middle]!;
    if (side === 'start' ? offset < end : offset <= end) high = middle;
    else low = middle + 1;
  }
  const entry = entries[low];
  return entry && { node: entry.node, offset: clamp(offset - entry.start, 0, entry.node.length) };
}

export function rangeBetween(start: Boundary | undefined, end: Boundary | undefined): Range | undefined {
  if (!start || !end) return undefined;
  const range = document.createRange();
  range.setStart(start.node, start.offset);
  range.setEnd(end.node, end.offset);
  return range;
}

export function offsetsOf(
  range: Range,
  measure: (boundary: Boundary) => number | undefined,
): SourceRange | undefined {
  const start = measure({ node: range.startContainer, offset: range.startOffset });
  const end = measure({ node: range.endContainer, offset: range.endOffset });
  return start === undefined || end === undefined ? undefined : { start, end };
}

export function offsetInIndex({ entries, text }: TextIndex, boundary: Boundary): number | undefined {
  if (boundary.node instanceof Text) {
    const entry = entries.find(({ node }) => node === boundary.node);
    return entry && entry.start + boundary.offset;
  }
  const point = rangeBetween(boundary, boundary)!;
  return entries.find(({ node }) => point.comparePoint(node, 0) >= 0)?.start ?? text.length;
}
