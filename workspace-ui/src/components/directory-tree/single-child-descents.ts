import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import { isSettledListing } from './listing/directory-listing';
import type { EntryRow } from './tree-row';
import type { TreeSession } from './tree-session';

interface Descent {
  uri: string;
}

/** Opens a chain of directories that each hold nothing but the next one, when the user opens the first. */
export class SingleChildDescents {
  readonly #running = new Set<Descent>();

  constructor(readonly session: TreeSession) {}

  /** Resolves when the row itself has been toggled. The descent goes on by itself. */
  async toggleExpand(row: EntryRow): Promise<void> {
    if (this.session.expansion.isExpanded(row.uri)) {
      for (const descent of this.#running) {
        if (this.#contains(row.uri, descent.uri)) this.#running.delete(descent);
      }
      return this.session.toggleExpand(row);
    }
    const descent = { uri: row.uri };
    this.#running.add(descent);
    await this.session.toggleExpand(row);
    void this.#descend(descent).finally(() => this.#running.delete(descent));
  }

  async #descend(descent: Descent): Promise<void> {
    while (this.#running.has(descent) && !this.session.signal.aborted) {
      const child = this.#onlyChildOf(descent.uri);
      if (!child) return;
      descent.uri = child;
      await this.session.open(child);
    }
  }

  /** The child lies strictly inside, so a descent can't come back to a directory. */
  #onlyChildOf(uri: string): string | undefined {
    const listing = this.session.store.getSnapshot().get(uri);
    if (!isSettledListing(listing) || listing.hasMore || listing.entries.length !== 1) return undefined;
    const child = listing.entries[0]!;
    const isInside = this.#contains(uri, child.uri) && !this.#contains(child.uri, uri);
    return isInside && child.isDir === true && child.access !== 'denied' ? child.uri : undefined;
  }

  #contains(ancestor: string, uri: string): boolean {
    const { identify } = this.session.expansion;
    return isSameOrDescendant(identify(uri), identify(ancestor));
  }
}
