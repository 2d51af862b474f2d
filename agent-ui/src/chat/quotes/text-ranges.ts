import {
  buildTextIndex,
  offsetsInIndex,
  rangeInIndex,
  type TextIndex,
} from '@agent-ui/text-offsets/text-index';
import type { QuoteRange, QuoteSelection } from './quote-item';

/** A rectangle relative to the overlay. */
export interface Box {
  top: number;
  left: number;
  width: number;
  height: number;
}

const OWN_ELEMENTS = '[data-annotation-ui]';

/** Returns the user's selection, if it lies in the text of `content` and isn't empty. */
export function readSelection(content: HTMLElement): QuoteSelection | undefined {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !content.contains(range.commonAncestorContainer)) return undefined;
  const offsets = offsetsInIndex(buildTextIndex(content, OWN_ELEMENTS), range);
  return offsets && offsets.start < offsets.end ? { ...offsets, text: String(selection) } : undefined;
}

/** Returns the boxes of each passage's lines, or none for a passage that the text no longer holds. */
export function boxesOf(
  content: HTMLElement,
  passages: readonly (QuoteRange | null)[],
  origin: DOMRect,
): Box[][] {
  const index = buildTextIndex(content, OWN_ELEMENTS);
  return passages.map((passage) =>
    (passage && passage.end <= index.text.length ? textRects(index, passage) : []).map(
      ({ top, left, width, height }) => ({ top: top - origin.top, left: left - origin.left, width, height }),
    ),
  );
}

/** Measures one text node at a time. A range over several would add the box of every element inside it. */
function textRects(index: TextIndex, { start, end }: QuoteRange): DOMRect[] {
  return index.entries.flatMap((entry) => {
    const range = rangeInIndex(index, Math.max(start, entry.start), Math.min(end, entry.end));
    return [...(range?.getClientRects() ?? [])].filter(({ width }) => width > 0);
  });
}
