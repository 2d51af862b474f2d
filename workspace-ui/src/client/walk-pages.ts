export interface ListingPage<Entry> {
  entries: Entry[];
  hasMore: boolean;
}

export interface PageWalk<Entry> {
  /** The size that each page is asked for: offsets count entries of the whole listing. */
  pageSize: number;
  readPage(offset: number): Promise<ListingPage<Entry>>;
  keyOf(entry: Entry): string;
  /** Names the listing in the error of a server that announces more and brings nothing new; without it such a walk just ends. */
  listing?: string;
}

/** Reads a listing page by page. An entry that a change has moved onto the next page comes once. */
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
