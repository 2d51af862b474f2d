/*
 * Turns the loaded listings into one flat list of rows in display order, with a directory's rows
 * directly after its own. Recursion follows the open directories, and rows without an entry stand
 * for loading, emptiness, errors and further pages.
 */
import type { DirectorySnapshot } from './listing/directory-listing';
import { directoryEntryRow, type TreeRow } from './tree-row';

/** Returns the rows below `rootUri`, descending into the directories in `openUris`. */
export function flattenDirectoryTree(
  rootUri: string,
  listings: DirectorySnapshot,
  openUris: ReadonlySet<string>,
): TreeRow[] {
  const rows: TreeRow[] = [];
  // Guards against a server that lists a directory inside itself.
  const path = new Set<string>();

  function addRows(uri: string, depth: number): void {
    const listing = listings.get(uri);
    if (!listing) return;
    path.add(uri);
    for (const entry of listing.entries) {
      if (path.has(entry.uri)) continue;
      const own = entry.isDir === true ? listings.get(entry.uri) : undefined;
      const expanded = openUris.has(entry.uri);
      const row = directoryEntryRow(entry, { depth, expanded, busy: expanded && own?.loading });
      // Set for closed directories too, if their listing is already loaded.
      if (own && (own.entries.length > 0 || own.hasMore)) row.hasChildren = true;
      const count = rows.push(row);
      if (!expanded) continue;
      addRows(entry.uri, depth + 1);
      // `push` returned the length including this row, so an equal length means that nothing was
      // added below it. An error or load-more row counts as content and prevents the placeholder.
      if (rows.length > count) continue;
      const kind = own?.loading ? 'loading' : 'empty';
      rows.push({ kind, id: `${entry.uri}::${kind}`, depth: depth + 1, parentId: entry.uri });
    }
    // The guard covers ancestors alone; the same URI may appear again in another branch.
    path.delete(uri);
    if (listing.error) {
      rows.push({ kind: 'error', id: `${uri}::error`, depth, parentId: uri, message: listing.error.message });
    } else if (listing.hasMore) {
      rows.push({ kind: 'load-more', id: `${uri}::more`, depth, parentId: uri, loading: listing.loading });
    }
  }

  addRows(rootUri, 0);
  return rows;
}
