import { invalid } from './refusal';

/** One page of a list; the cursor is the position of the next. */
export function pageByCursor<T>(all: T[], query: URLSearchParams): { page: T[]; next_cursor?: string } {
  const start = Number(query.get('cursor') || 0);
  const end = start + Number(query.get('limit') || 20);
  if (!Number.isInteger(start) || !Number.isInteger(end))
    throw invalid('The cursor or the limit is not valid');
  return { page: all.slice(start, end), next_cursor: end < all.length ? String(end) : undefined };
}
