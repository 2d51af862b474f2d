import { clamp } from '@ui-base/numbers/clamp';
import type { MonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import {
  DIRECTORY_PAGE_SIZE,
  type DirectoryEntry,
  LARGE_PAGE_SIZE,
  type ListedPage,
} from '@workspace-ui/server/directory-pages';

export interface DirectoryPage {
  entries: DirectoryEntry[];
  hasMore: boolean;
  /** How many entries the server has sent up to the end of this page. */
  nextOffset: number;
  /** The directory had changed and was read again from the start, so this page replaces those before it. */
  replacesEarlier?: boolean;
}

/** Returns the pages without those that a later one replaces. */
export function currentPages(pages: readonly DirectoryPage[]): readonly DirectoryPage[] {
  const start = pages.findLastIndex(({ replacesEarlier }) => replacesEarlier);
  return start > 0 ? pages.slice(start) : pages;
}

/**
 * Reads a directory on from its last known page. An offset stands for another entry once entries before it were
 * added or deleted, so each page is requested from the last known entry on, which must come first.
 */
export class DirectoryPageReader {
  readonly operations: MonitoredOperation[] = [];
  /** The URIs of all entries so far. */
  readonly seen: Set<string>;
  readonly #list: (offset: number, limit: number) => Promise<ListedPage>;
  readonly #last: DirectoryPage | undefined;

  constructor(
    earlier: readonly DirectoryPage[],
    list: (offset: number, limit: number) => Promise<ListedPage>,
  ) {
    const pages = currentPages(earlier);
    this.seen = new Set(pages.flatMap(({ entries }) => entries.map(({ uri }) => uri)));
    this.#last = pages.at(-1);
    this.#list = list;
  }

  /** Returns the next page, or the whole directory up to its end if the earlier pages no longer hold. */
  async read(size: number): Promise<DirectoryPage> {
    if (!this.#last) return this.#readFrom(0, size);
    return (await this.#readAfter(this.#last, size)) ?? this.#readAgain(this.#last.nextOffset + size);
  }

  /** Returns the page together with the one after it. */
  async extend(page: DirectoryPage, size = LARGE_PAGE_SIZE): Promise<DirectoryPage> {
    const next = (await this.#readAfter(page, size)) ?? (await this.#readFrom(page.nextOffset, size));
    return { ...page, ...next, entries: [...page.entries, ...next.entries] };
  }

  async #readAgain(count: number): Promise<DirectoryPage> {
    this.seen.clear();
    const sizeFrom = (offset: number) => clamp(count - offset, DIRECTORY_PAGE_SIZE, LARGE_PAGE_SIZE);
    let page = await this.#readFrom(0, sizeFrom(0));
    while (page.hasMore && page.nextOffset < count) {
      page = await this.extend(page, sizeFrom(page.nextOffset));
    }
    return { ...page, replacesEarlier: true };
  }

  async #readFrom(offset: number, size: number): Promise<DirectoryPage> {
    return this.#accept(await this.#request(offset, size));
  }

  /** Returns nothing if another entry has taken the place of the page's last one. */
  async #readAfter({ entries, nextOffset }: DirectoryPage, size: number): Promise<DirectoryPage | undefined> {
    const page = await this.#request(nextOffset - 1, size + 1);
    const [first, ...rest] = page.entries;
    return first?.uri === entries.at(-1)?.uri ? this.#accept({ ...page, entries: rest }) : undefined;
  }

  async #request(offset: number, limit: number): Promise<DirectoryPage> {
    const { entries, hasMore, monitoring } = await this.#list(offset, limit);
    if (monitoring) this.operations.push(monitoring);
    return { entries, hasMore, nextOffset: offset + entries.length };
  }

  #accept(page: DirectoryPage): DirectoryPage {
    if (page.hasMore && page.entries.every(({ uri }) => this.seen.has(uri))) {
      const error = new Error('Directory listing did not advance');
      this.operations.at(-1)?.fail(error, 'protocol');
      throw error;
    }
    for (const { uri } of page.entries) this.seen.add(uri);
    return page;
  }
}
