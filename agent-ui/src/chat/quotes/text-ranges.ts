import type { QuoteRange, QuoteSelection } from './quote-item';

/** A rectangle relative to the annotated block. */
export interface Box {
  top: number;
  left: number;
  width: number;
  height: number;
}

/** Returns the user's selection, if it lies in the text of `content` and isn't empty. */
export function readSelection(content: HTMLElement): QuoteSelection | undefined {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !content.contains(range.commonAncestorContainer)) return undefined;
  const start = offsetOf(content, range.startContainer, range.startOffset);
  const end = offsetOf(content, range.endContainer, range.endOffset);
  return start < end ? { start, end, text: String(selection) } : undefined;
}

export function rangeFromOffsets(content: HTMLElement, { start, end }: QuoteRange): Range | undefined {
  const range = document.createRange();
  let offset = 0;
  for (const node of textNodes(content)) {
    if (start >= offset && start < offset + node.length) range.setStart(node, start - offset);
    if (end <= offset + node.length) {
      range.setEnd(node, Math.max(end - offset, 0));
      return range;
    }
    offset += node.length;
  }
  return undefined;
}

/** Returns the boxes of a passage's lines, or none when the text no longer holds the passage. */
export function boxesOf(content: HTMLElement, offsets: QuoteRange | undefined): Box[] {
  const origin = content.getBoundingClientRect();
  const rects = (offsets && rangeFromOffsets(content, offsets)?.getClientRects()) ?? [];
  return [...rects].map(({ top, left, width, height }) => ({
    top: top - origin.top,
    left: left - origin.left,
    width,
    height,
  }));
}

function offsetOf(content: HTMLElement, container: Node, offset: number): number {
  const before = document.createRange();
  before.setStart(content, 0);
  before.setEnd(container, offset);
  let length = 0;
  for (const node of textNodes(content)) {
    if (node === container) return length + offset;
    if (!before.intersectsNode(node)) break;
    length += node.length;
  }
  return length;
}

function* textNodes(content: HTMLElement): Generator<Text> {
  const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    if (!node.parentElement?.closest('[data-annotation-ui]')) yield node;
  }
}
