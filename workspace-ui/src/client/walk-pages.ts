interface ListingPage<Entry> {
  entries: Entry[];
  hasMore: boolean;
}

export interface PageWalk<Entry> {
  /** The size requested for each page. Offsets count entries of the whole listing. */
  pageSize: number;
  readPage(offset: number): Promise<ListingPage<Entry>>;
  keyOf(entry: Entry): string;
  /**
   * If set, the walk throws an error with this name when the server reports more entries but sends no new
   * ones. Otherwise it just ends.
   */
  listing?: string;
}

/** Reads a listing page by page, dropping duplicates caused by entries shifting between pages. */
export async function* walkPages<Entry>(walk: PageWalk<Entry>): AsyncGenerator<Entry[], void> {
  const seen = new Set<string>();
  for (let offset = 0; ; offset += walk.pageSize) {
    const { entries, hasMore } = await walk.readPage(offset);
    const fresh = entries.filter((entry) => {
      const key = walk.keyOf(entry);
      return !seen.has(key) && seen.add(key);
    });
    if (hasMore && !fresh.length) {
      if (walk.listing) throw new Error(`${walk.listing} did not advance`);
      return;
    }
    yield fresh;
    if (!hasMore) return;
  }
}
