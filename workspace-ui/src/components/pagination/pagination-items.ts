export type PaginationItem = number | 'leading-gap' | 'trailing-gap';

/** The page numbers to show, counted from 1: both ends and the neighbours of the current page. */
export function paginationItems(current: number, count: number): PaginationItem[] {
  if (count <= 8 || (count === 9 && current === 5)) return range(1, count);
  if (current <= 5) return [...range(1, Math.max(5, current + 2)), 'trailing-gap', count];
  if (current >= count - 4) return [1, 'leading-gap', ...range(Math.min(count - 4, current - 2), count)];
  return [1, 'leading-gap', ...range(current - 2, current + 2), 'trailing-gap', count];
}

const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);
