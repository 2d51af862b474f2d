import { invalid } from './refusal';

/** Returns one page of a list. The cursor is the offset of the next page. */
export function pageByCursor<T>(all: T[], query: URLSearchParams): { page: T[]; next_cursor?: string } {
  const start = Number(query.get('cursor') || 0);
  const end = start + Number(query.get('limit') || 20);
  if (!Number.isInteger(start) || !Number.isInteger(end))
    throw invalid('The cursor or the limit is not valid');
  return { page: all.slice(start, end), next_cursor: end < all.length ? String(end) : undefined };
}
