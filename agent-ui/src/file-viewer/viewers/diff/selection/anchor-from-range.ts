/*
 * Turns a browser text selection into a DiffAnchor that can be resolved again without the DOM.
 * Both ends are first located as a cell and a column, and the cells then decide the form: source
 * offsets, one range per column, a text range on one side, or patch offsets. Data attributes on
 * the cells supply the line ids, numbers and offsets, so the rendered markup and this code must
 * change together.
 */
import { elementOf } from '../../../annotations/dom-text';
import {
  type DiffDocument,
  type DiffEntry,
  type DiffSide,
  entryLines,
  lineNumberOn,
} from '../patch/diff-document';
import { type DiffAnchor, isSide, isSideRange, type SideRange } from './diff-anchor';

interface CellPoint {
  cell: HTMLElement;
  column: number;
}

/**
 * The order matters twice: a `ranges` anchor is valid only with old before new, and `findLast`
 * below prefers the new side when both sides fit.
 */
const SIDES: DiffSide[] = ['old', 'new'];

/** Returns the anchor of a text selection, or nothing if one of its ends lies outside the lines' text. */
export function anchorFromRange(
  { revision }: DiffDocument,
  entry: DiffEntry | undefined,
  root: HTMLElement,
  range: Range,
): DiffAnchor | undefined {
  const from = locate(root, range.startContainer, range.startOffset);
  const to = locate(root, range.endContainer, range.endOffset);
  if (!from || !to || !entry) return undefined;

  const [startBlock, endBlock] = [from, to].map(({ cell }) => cell.closest('[data-diff-source-root]'));
  // Two ends outside any source block both give null and go on as diff lines. One end inside and
  // one outside, or two different blocks, give no anchor.
  if (startBlock !== endBlock) return undefined;
  if (startBlock) {
    // A cell that starts at offset 120 with the selection at column 4 gives 124.
    const offset = ({ cell, column }: CellPoint) => Number(cell.dataset.sourceStart) + column;
    return { kind: 'source', revision, start: offset(from), end: offset(to) };
  }

  const place = { revision, partIndex: entry.partIndex, entryIndex: entry.entryIndex };
  const cellSide = from.cell.dataset.diffSide;
  if (cellSide !== to.cell.dataset.diffSide) {
    // A column without a usable part is dropped here, so one remaining part becomes a plain `text`
    // anchor and none gives undefined.
    const ranges = SIDES.flatMap((side) => rangeInColumn(root, side, range, from, to) ?? []);
    return ranges.length > 1
      ? { kind: 'ranges', ...place, ranges }
      : ranges[0] && { kind: 'text', ...place, ...ranges[0] };
  }

  const all = entryLines(entry);
  const indexOf = ({ cell }: CellPoint) => all.findIndex(({ id }) => id === cell.dataset.lineId);
  const lines = all.slice(indexOf(from), indexOf(to) + 1);
  const [first, last] = [lines[0], lines.at(-1)];
  if (!first || !last) return undefined;
  // A cell that isn't tied to one side takes a side on which each selected line has a number.
  // Context alone counts as new, and context with deleted lines as old.
  const side = isSide(cellSide)
    ? cellSide
    : SIDES.findLast((candidate) => lines.every((line) => lineNumberOn(line, candidate)));
  if (!side) {
    // The selection mixes deleted and inserted lines.
    const start = first.patchSpan.start + from.column;
    // Offsets into the patch need no side: lines starting at 40 and 52 with columns 3 and 5 give
    // 43 to 57.
    return { kind: 'patch', ...place, start, end: last.patchSpan.start + to.column };
  }
  return { kind: 'text', ...place, ...sideRange(side, from, to) };
}

/**
 * Measures the column as the length of the text between the cell's start and the point, so nested
 * elements within the cell don't shift it.
 */
function locate(root: HTMLElement, node: Node, offset: number): CellPoint | undefined {
  const cell = elementOf(node)?.closest<HTMLElement>('[data-diff-text]');
  if (!cell || !root.contains(cell)) return undefined;
  const before = new Range();
  before.setStart(cell, 0);
  before.setEnd(node, offset);
  return { cell, column: before.toString().length };
}

/** Returns the part of a selection across both columns that lies in one of them. */
function rangeInColumn(root: HTMLElement, side: DiffSide, range: Range, from: CellPoint, to: CellPoint) {
  const column = root.querySelectorAll<HTMLElement>(`[data-diff-side="${side}"]`);
  const cells = [...column].filter((cell) => range.intersectsNode(cell));
  const [first, last] = [cells[0], cells.at(-1)];
  if (!first || !last) return undefined;
  // An end in the other column doesn't limit this one, which then runs from column 0 or to the end
  // of its last cell.
  const result = sideRange(
    side,
    first === from.cell ? from : { cell: first, column: 0 },
    last === to.cell ? to : { cell: last, column: last.textContent.length },
  );
  // Drops empty parts, and parts whose first or last cell has no line number: a missing attribute
  // reads as 0, and lines count from 1.
  return isSideRange(result) ? result : undefined;
}

function sideRange(side: DiffSide, from: CellPoint, to: CellPoint): SideRange {
  const point = ({ cell, column }: CellPoint) => ({
    line: Number(cell.getAttribute(`data-${side}-line`)),
    column,
  });
  return { side, start: point(from), end: point(to) };
}
