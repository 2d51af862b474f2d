import type { CursorPage } from '../model/compile-data-source';

/** The page size of a scan through all compile tasks. */
export const SCAN_PAGE_SIZE = 50;

/** Yields every page, and throws instead of looping when a cursor repeats. */
export async function* allPages<Page extends CursorPage>(
  read: (cursor?: string) => Promise<Page>,
  repeatedCursorError: () => Error,
): AsyncGenerator<Page> {
  const seen = new Set<string>();
  let cursor: string | undefined;
  for (;;) {
    const page = await read(cursor);
    yield page;
    cursor = page.nextCursor;
    if (!cursor) return;
    if (seen.has(cursor)) throw repeatedCursorError();
    seen.add(cursor);
  }
}
