import { ANY_ROW, TRAILING_CELL } from '../rows/row-elements';

const TOLERANCE = 0.5;

/** Whether part of a row's text is hidden: by its ellipsis, by the tree's edges or by the row's trailing cell. */
export function isCutOff(text: HTMLElement): boolean {
  if (text.scrollWidth > text.clientWidth) return true;
  const body = text.closest<HTMLElement>('[role="tree"]');
  if (!body) return false;
  const box = text.getBoundingClientRect();
  const left = body.getBoundingClientRect().left + body.clientLeft;
  const cell = text.closest(ANY_ROW)?.querySelector(`${TRAILING_CELL}:not(:empty)`);
  const right = Math.min(left + body.clientWidth, cell?.getBoundingClientRect().left ?? Infinity);
  return box.left < left - TOLERANCE || box.right > right + TOLERANCE;
}
