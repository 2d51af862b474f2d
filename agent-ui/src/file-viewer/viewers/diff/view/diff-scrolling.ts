import { boxOfRange, rangeFromTextOffsets } from '../../../annotations/dom-text';

/** An offset in the patch text, and where in the scroll area it should appear. */
export interface ScrollTarget {
  offset: number;
  align: 'top' | 'centre';
}

const CELL = '[data-diff-text]';

const offsetOf = (cell: HTMLElement) => Number(cell.dataset.patchStart);

/** Scrolls to the line that contains the target, or else to the next one. */
export function scrollToTarget(scroller: HTMLElement, { offset, align }: ScrollTarget): void {
  // In the split layout, the order of the cells is not that of the patch.
  const cells = [...scroller.querySelectorAll<HTMLElement>(CELL)].sort((a, b) => offsetOf(a) - offsetOf(b));
  const cell = cells.find((candidate) => offset <= offsetOf(candidate) + candidate.textContent.length);
  if (!cell || (align === 'top' && cell === cells[0])) {
    scroller.scrollTo(0, 0);
    return;
  }

  const column = offset - offsetOf(cell);
  const character = align === 'centre' ? rangeFromTextOffsets(cell, column, column + 1) : undefined;
  const box = character ? boxOfRange(character) : cell.getBoundingClientRect();
  const margin = align === 'centre' ? (scroller.clientHeight - box.height) / 2 : 0;
  scroller.scrollTop +=
    box.top - Math.max(visibleTop(scroller), scroller.getBoundingClientRect().top + margin);

  const sideways = cell.closest('[data-diff-column]');
  if (!sideways || !character) return;
  const view = sideways.getBoundingClientRect();
  const textStart = cell.getBoundingClientRect().left + sideways.scrollLeft;
  if (box.left < textStart || box.right > view.right)
    sideways.scrollLeft += box.left - (view.left + view.right) / 2;
}

/** Returns the offset in the patch text of the topmost visible line. */
export function topOffset(scroller: HTMLElement): number | undefined {
  const top = visibleTop(scroller);
  const isBelowTop = (element: Element) => element.getBoundingClientRect().bottom > top + 1;
  // Groups are measured first, because measuring a row would lay out a group that the browser has skipped.
  const groups = [...scroller.querySelectorAll('[data-diff-group]')].filter(
    (group) => isBelowTop(group) && group.getBoundingClientRect().top < top + scroller.clientHeight,
  );
  const [cell] = groups
    .flatMap((group) => [...group.querySelectorAll<HTMLElement>(CELL)].find(isBelowTop) ?? [])
    .sort((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top);
  return cell && offsetOf(cell);
}

function visibleTop(scroller: HTMLElement): number {
  return scroller.querySelector('[data-diff-file-header]')?.getBoundingClientRect().bottom ?? 0;
}
