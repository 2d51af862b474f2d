import { buildTextIndex } from '@agent-ui/text-offsets/text-index';
import { type RefObject, useEffect } from 'react';
import type { EmitSelection } from '../viewer-selection';
import {
  elementOf,
  rangeClientRects,
  sourceOffsetsOfRange,
  textOffsetsOfRange,
  textPosition,
} from './dom-text';
import { createTextAnchor } from './text-anchor';

interface SelectionEmitterOptions {
  emitSelection: EmitSelection | undefined;
  fileType: string;
  mode: 'source' | 'preview';
  rootRef: RefObject<HTMLElement | null>;
  /** Increase it after replacing the root or its whole content. */
  rootVersion?: number;
  sourceText?: string;
}

const BLOCKS = 'p, li, blockquote, pre, code, h1, h2, h3, h4, h5, h6, td, th';

/** Reports the user's text selection: as source positions, or as an anchor in rendered content. */
export function useSelectionEmitter({
  emitSelection,
  fileType,
  mode,
  rootRef,
  rootVersion = 0,
  sourceText,
}: SelectionEmitterOptions): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the element behind the ref
  useEffect(() => {
    const root = rootRef.current;
    if (!root || !emitSelection) return;
    const report = () => {
      const range = selectedRangeIn(root);
      if (!range) return emitSelection(null);
      const payload =
        mode === 'source' ? sourcePayload(root, range, sourceText) : previewPayload(root, range);
      if (payload)
        emitSelection({ anchor: { rects: rangeClientRects(range) }, fileType, payload, viewMode: mode });
    };
    document.addEventListener('selectionchange', report);
    return () => document.removeEventListener('selectionchange', report);
  }, [emitSelection, fileType, mode, rootRef, rootVersion, sourceText]);
}

/** Returns the selected range if it is not empty and lies inside `root`. */
export function selectedRangeIn(root: Element): Range | undefined {
  // The document's selection hides what is selected in a shadow root; Chromium gives each root its own.
  const tree = root.getRootNode() as Partial<Pick<Document, 'getSelection'>>;
  const selection = tree.getSelection?.() ?? document.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  return range && !range.collapsed && root.contains(range.commonAncestorContainer) ? range : undefined;
}

function sourcePayload(root: Element, range: Range, sourceText: string | undefined) {
  // Offsets in the rendered text lack the line breaks, so they only suit the rendered text.
  const offsets =
    sourceOffsetsOfRange(root, range) ??
    (sourceText === undefined ? textOffsetsOfRange(root, range) : offsetsOfSelectedLines(root, range));
  if (!offsets) return undefined;
  const text = sourceText ?? buildTextIndex(root).text;
  return {
    type: 'source',
    start: textPosition(text, offsets.start),
    end: textPosition(text, offsets.end),
    text: text.slice(offsets.start, offsets.end),
  };
}

/** For a selection that starts or ends between lines, as after a triple click or a drag over the gutter. */
function offsetsOfSelectedLines(root: Element, range: Range) {
  const lines = [...root.querySelectorAll('[data-source-start]')].filter((line) =>
    range.intersectsNode(line),
  );
  const [first] = lines;
  const last = lines.at(-1);
  if (!first || !last) return undefined;
  const narrowed = range.cloneRange();
  if (!first.contains(range.startContainer)) narrowed.setStart(first, 0);
  if (!last.contains(range.endContainer)) narrowed.setEnd(last, last.childNodes.length);
  return sourceOffsetsOfRange(root, narrowed);
}

function previewPayload(root: Element, range: Range) {
  const anchor = createTextAnchor(root, range);
  const element = elementOf(range.commonAncestorContainer)?.closest(BLOCKS);
  const block =
    element && root.contains(element)
      ? { tagName: element.tagName.toLowerCase(), text: element.textContent }
      : undefined;
  return anchor && { type: 'preview', anchor, block, text: range.toString() };
}
