/*
 * Reopens saved directories by walking the listings down from the root, loading further pages
 * while saved URIs are still being looked for. The saved URIs are first grouped under their
 * nearest saved ancestor; the walk then matches a directory's group against its entries and
 * descends into the matches that are still open. The expansion is read through `source` at each
 * check, because it can change during an await. URIs that could not be settled are returned with
 * their saved descendants.
 */
import { isHomeUserPair } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { DirectoryEntry } from '@workspace-ui/server/directory-pages';
import type { DirectoryListing } from '../listing/directory-listing';
import type { Expansion } from './expansion';

/** The saved URIs that a restore could not reach yet, by the listed directory above them. */
export type UnresolvedExpansion = ReadonlyMap<string, readonly string[]>;

export interface RestoreSource {
  /** Both loaders reject on an abort, which ends the walk. */
  loadFirstPage(uri: string): Promise<DirectoryListing | undefined>;
  loadNextPage(uri: string): Promise<DirectoryListing | undefined>;
  /** The current state: the user may open and close directories during the walk. */
  expansion(): Expansion;
  resolveHome(): Promise<unknown>;
  restoreListed(uri: string): void;
}

/** Loads the listings that lead to the saved directories, depth first. A directory that is gone is dropped. */
export async function restoreSavedExpansion(
  source: RestoreSource,
  rootUri: string,
  rootListing: DirectoryListing | undefined,
  saved: readonly string[],
): Promise<UnresolvedExpansion> {
  const unresolved = new Map<string, string[]>();
  // Shared by the whole walk, so the home is asked for at most once, even if that request fails.
  let homeResolution: Promise<unknown> | undefined;
  const isAmbiguous = (uri: string, others: readonly string[]) =>
    !source.expansion().fields.home && others.some((other) => isHomeUserPair(uri, other));
  // After a failure the home stays unknown, and the URIs that depend on it stay unresolved.
  const resolveHome = () => (homeResolution ??= source.resolveHome().catch(() => {}));

  // Grouping compares identities, which depend on the home. Two saved spellings of one node would
  // otherwise end up as two nodes.
  if (saved.some((uri) => isAmbiguous(uri, saved))) await resolveHome();
  const children = groupBySavedAncestor(saved, rootUri, source.expansion().identify);

  const withDescendants = (uri: string): string[] => [
    uri,
    ...(children.get(uri) ?? []).flatMap(withDescendants),
  ];
  // The walk does not go below a postponed URI, so its saved descendants are recorded with it or
  // they would be lost.
  const postpone = (parent: string, uris: readonly string[]) => {
    if (uris.length)
      unresolved.set(parent, [...(unresolved.get(parent) ?? []), ...uris.flatMap(withDescendants)]);
  };

  // `uri` is the listed spelling, used for loading, and `savedKey` the saved one, under which
  // `children` holds the group. They can differ for a directory in the user's home.
  async function walk(uri: string, savedKey: string, firstPage: DirectoryListing | undefined): Promise<void> {
    let waiting = children.get(savedKey) ?? [];
    const isOpen = () => source.expansion().isExpanded(uri) || source.expansion().isExpanded(savedKey);
    const findWaiting = (entry: DirectoryEntry) => {
      const { identify } = source.expansion();
      return waiting.find((candidate) => identify(candidate) === identify(entry.uri));
    };

    let listing = firstPage;
    while (listing && waiting.length && isOpen()) {
      for (const entry of listing.entries) {
        if (!findWaiting(entry) && isAmbiguous(entry.uri, waiting)) await resolveHome();
        const match = findWaiting(entry);
        if (!match) continue;
        // A match leaves the group before it is checked, so one that is now a file, denied or
        // closed is dropped along with its descendants.
        waiting = waiting.filter((candidate) => candidate !== match);
        if (source.expansion().isDeferred(match)) {
          postpone(uri, [match]);
        } else if (
          entry.isDir === true &&
          entry.access !== 'denied' &&
          source.expansion().isExpanded(match)
        ) {
          source.restoreListed(entry.uri);
          await walk(entry.uri, match, await source.loadFirstPage(entry.uri));
        }
      }
      if (listing.error || !waiting.length || !listing.hasMore) break;
      const next = await source.loadNextPage(uri);
      // A further page must add entries. If it does not, `listing` becomes undefined, which ends
      // the loop and leaves the waiting URIs unresolved.
      listing = next && next.entries.length > listing.entries.length ? next : undefined;
    }

    if (!isOpen()) return;
    const listed = listing && !listing.error ? listing.entries.map((entry) => entry.uri) : undefined;
    // After a complete listing, a URI that was not found is gone, unless an entry may be its other
    // spelling. After a failed or missing one nothing is proven, so all are kept.
    postpone(uri, listed ? waiting.filter((candidate) => isAmbiguous(candidate, listed)) : waiting);
  }

  await walk(rootUri, rootUri, rootListing);
  return unresolved;
}

function groupBySavedAncestor(saved: readonly string[], rootUri: string, identify: (uri: string) => string) {
  const nodes = new Map(saved.map((uri) => [identify(uri), uri]));
  // The longest identity comes first, so `find` returns the nearest ancestor: with /a, /a/b and
  // /a/b/c saved, /a/b/c goes under /a/b and not under /a.
  const deepestFirst = [...nodes.keys()].sort((a, b) => b.length - a.length);
  const children = new Map<string, string[]>();
  for (const [id, uri] of nodes) {
    const ancestor = deepestFirst.find((other) => other !== id && isSameOrDescendant(id, other));
    const parent = ancestor === undefined ? rootUri : nodes.get(ancestor)!;
    children.set(parent, [...(children.get(parent) ?? []), uri]);
  }
  return children;
}
