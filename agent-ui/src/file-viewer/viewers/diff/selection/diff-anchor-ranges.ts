/*
 * Finds the DOM ranges to highlight for a stored annotation. The anchor is resolved against the
 * document first, and the result is then matched to the text cells now on screen, by source offset
 * or by line id and side. Lines that aren't rendered simply contribute no range.
 */
import { rangeFromTextOffsets } from '../../../annotations/dom-text';
import type { ViewerAnnotation } from '../../../viewer-selection';
import type { DiffDocument, Span } from '../patch/diff-document';
import { type LineSlice, resolveDiffAnchor } from './resolve-diff-anchor';

/** Returns the ranges on screen that an annotation covers. */
export function diffAnchorRanges(
  diff: DiffDocument,
  root: HTMLElement,
  annotation: ViewerAnnotation,
): Range[] {
  const resolved = resolveDiffAnchor(diff, annotation.anchor);
  if (!resolved) return [];
  return resolved.anchor.kind === 'source'
    ? sourceRanges(root, resolved.anchor)
    : lineRanges(root, resolved.slices);
}

function sourceRanges(root: HTMLElement, { start, end }: Span): Range[] {
  const block = root.querySelector<HTMLElement>('[data-diff-source-root]');
  // The block may show a section of the source, and an anchor that reaches beyond that section
  // gets no ranges rather than a clipped one.
  if (!block || start < Number(block.dataset.sourceStart) || end > Number(block.dataset.sourceEnd)) return [];
  return textCells(block).flatMap((cell) => {
    const base = Number(cell.dataset.sourceStart);
    // Clips the anchor to the cell: for 110 to 130, a 20-character cell at 100 gives 10 to 20.
    // Cells outside the anchor end up with start >= end, which `rangeIn` drops.
    return rangeIn(cell, Math.max(start - base, 0), Math.min(end - base, cell.textContent.length));
  });
}

function lineRanges(root: HTMLElement, slices: LineSlice[]): Range[] {
  // A context line has a slice on each side at most.
  const byCell = new Map(slices.map((slice) => [`${slice.line.id}:${slice.side}`, slice]));
  return textCells(root).flatMap((cell) => {
    const { lineId, diffSide } = cell.dataset;
    const sides = diffSide === 'both' ? ['old', 'new'] : [diffSide];
    // The extra undefined finds the slices of a `patch` anchor, which have no side and are stored
    // under `id:undefined`.
    return [...sides, undefined]
      .flatMap((side) => byCell.get(`${lineId}:${side}`) ?? [])
      .flatMap(({ start, end }) => rangeIn(cell, start, end));
  });
}

const textCells = (root: HTMLElement) => [...root.querySelectorAll<HTMLElement>('[data-diff-text]')];

function rangeIn(cell: HTMLElement, start: number, end: number): Range[] {
  const range = start < end && rangeFromTextOffsets(cell, start, end);
  return range ? [range] : [];
}
