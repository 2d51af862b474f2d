/*
 * Walks from the root to the requested node, one directory at a time, and at each step looks for
 * the entry that leads there. A directory's cached listing is searched first, then a fresh one,
 * page by page. URIs are compared by identity, since one node can have several spellings, and the
 * home directory is resolved only when a comparison may depend on it.
 */
import { isHomeUserPair } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { DirectoryEntry } from '@workspace-ui/server/directory-pages';
import type { DirectoryListing } from './listing/directory-listing';
import type { FetchMode } from './listing/observed-directory';
import type { TreeSession } from './tree-session';

/**
 * Loads and opens the directories down to `requested`, and returns whether its row is there. A passive reveal only
 * looks into directories that are open already. Rejects with a listing's error, and when the signal aborts.
 */
export async function revealInTree(
  session: TreeSession,
  requested: string,
  passive: boolean,
  signal: AbortSignal,
): Promise<boolean> {
  const { rootUri, store } = session;
  // Worked out again for each listing searched, so the helpers below read the variable when they
  // are called.
  let target = session.listedUri(requested);
  const identify = (uri: string) => session.expansion.identify(uri);
  const contains = (ancestor: string, uri: string) => isSameOrDescendant(identify(uri), identify(ancestor));
  const isTarget = (uri: string) => identify(uri) === identify(target);
  // Keeps the promise, so one reveal resolves the home directory at most once.
  let homeResolution: Promise<unknown> | undefined;
  const resolveHome = () => (homeResolution ??= session.resolveHome(signal));

  const load = async (uri: string, mode: FetchMode) => {
    const listing = await store.load(uri, mode, signal);
    if (listing?.error) throw listing.error;
    return listing;
  };

  async function childOnTheWay(directory: string, { entries }: DirectoryListing) {
    target = session.listedUri(requested);
    // The entry must lie strictly inside the directory, so each step goes deeper and the walk
    // ends. On the way from a to a/b/c, a/b matches only if it is a directory.
    const leadsToTarget = ({ uri, isDir }: DirectoryEntry) =>
      identify(uri) !== identify(directory) &&
      contains(directory, uri) &&
      (isTarget(uri) || (isDir === true && contains(uri, target)));
    const isAmbiguous = ({ uri }: DirectoryEntry) =>
      isHomeUserPair(uri, target) || isHomeUserPair(uri, directory);
    // Identities may differ once the home is known, so the entries are searched again afterwards.
    if (!entries.some(leadsToTarget) && entries.some(isAmbiguous)) await resolveHome();
    return entries.find(leadsToTarget);
  }

  async function searchPages(directory: string, first: DirectoryListing | undefined) {
    // Each listing holds all pages so far. Starting at -1 lets an empty first listing with more to
    // come continue, while a load that leaves 200 entries at 200 ends the search instead of
    // repeating forever.
    for (let listing = first, count = -1; listing; listing = await load(directory, 'many')) {
      const child = await childOnTheWay(directory, listing);
      if (child || !listing.hasMore || listing.entries.length <= count) return child;
      count = listing.entries.length;
    }
    return undefined;
  }

  async function findChild(directory: string) {
    const cached = store.getSnapshot().get(directory);
    const isUsable = cached && !cached.error && (!cached.loading || cached.entries.length > 0);
    // The cached listing may be older than the target.
    const found = isUsable ? await searchPages(directory, cached) : undefined;
    return found ?? searchPages(directory, await load(directory, 'refetch'));
  }

  const open = (uri: string) => {
    // Checked before expanding, so an aborted reveal opens nothing more.
    signal.throwIfAborted();
    if (!passive) session.expandForNavigation(uri);
  };

  // Must come before the containment check, which could otherwise reject a target that is spelled
  // differently from the root.
  if (isHomeUserPair(rootUri, target)) await resolveHome();
  if (!contains(rootUri, target)) return false;
  await session.initialLoad;

  let node: DirectoryEntry = { uri: rootUri, isDir: true };
  while (!isTarget(node.uri)) {
    open(node.uri);
    if (!session.expansion.isExpanded(node.uri)) return false;
    const child: DirectoryEntry | undefined = await findChild(node.uri);
    if (!child || child.access === 'denied') return false;
    node = child;
  }
  // A container may be passed through on the way down, but it doesn't count as found when it is
  // the target.
  if (node.access === 'container') return false;
  if (node.isDir === true && !passive) {
    open(node.uri);
    await load(node.uri, 'refetch');
  }
  signal.throwIfAborted();
  return true;
}
