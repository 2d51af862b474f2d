import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { Expansion } from './expansion/expansion';
import { flattenDirectoryTree } from './flatten-directory-tree';
import { type DirectoryListing, type DirectorySnapshot, isSettledListing } from './listing/directory-listing';
import { isEntryRow, type TreeRow } from './tree-row';

/** An open directory that takes over from another spelling of itself, or that has no listing at all yet. */
interface ListingReplacement {
  uri: string;
  source: string;
  retireSource: boolean;
}

/** The rows of a tree, and what has to happen so that each node is stored under the spelling that is shown. */
export interface TreeLayout {
  rows: TreeRow[];
  replacements: ListingReplacement[];
  /** Listings that are left under another spelling beneath a closed row. */
  retirements: string[];
  /** A shown directory may have been closed under its other spelling, or opened. Only the home can tell. */
  mayBeCollapsed: boolean;
  mayBeExpanded: boolean;
  reconciling: boolean;
}

const LOADING: DirectoryListing = {
  entries: [],
  ready: false,
  loading: true,
  hasMore: false,
  error: null,
  monitoring: [],
};

export function layOutTree(
  rootUri: string,
  snapshot: DirectorySnapshot,
  expansion: Expansion,
  hideDeniedEntries = false,
): TreeLayout {
  const { identify } = expansion;
  const stored = hideDeniedEntries ? withoutDenied(snapshot) : snapshot;
  const spellings = new Map<string, string[]>();
  for (const key of stored.keys())
    spellings.set(identify(key), [...(spellings.get(identify(key)) ?? []), key]);
  const otherSpellings = (uri: string) => spellings.get(identify(uri))?.filter((key) => key !== uri) ?? [];

  const directories = [...stored.values()].flatMap(({ entries }) =>
    entries.filter((entry) => entry.isDir === true && entry.access !== 'denied').map((entry) => entry.uri),
  );
  const open = new Set(directories.filter((uri) => expansion.isExpanded(uri)));
  const listings = new Map(stored);
  const sources = new Map<string, string>();
  for (const uri of open) {
    const others = otherSpellings(uri);
    if (stored.get(uri)?.ready) {
      if (others[0] && isSettledListing(stored.get(uri))) sources.set(uri, others[0]);
      continue;
    }
    const source =
      others.find((key) => stored.get(key)?.ready) ?? others[0] ?? expansion.expandedFormOf(uri) ?? uri;
    listings.set(uri, { ...LOADING, entries: stored.get(source)?.entries ?? [] });
    if (source !== uri || !stored.has(uri)) sources.set(uri, source);
  }

  const rows = flattenDirectoryTree(rootUri, listings, open);
  const shown = new Set(
    rows.filter(isEntryRow).flatMap((row) => (row.type === 'directory' ? [row.uri] : [])),
  );
  const isHidden = (key: string) => key !== rootUri && !shown.has(key);
  const closed = [...shown].filter((uri) => !open.has(uri));
  const replacements = [...sources]
    .filter(([uri]) => shown.has(uri))
    .map(([uri, source]) => ({ uri, source, retireSource: isHidden(source) && stored.has(source) }))
    .filter(({ uri, retireSource }) => retireSource || !stored.get(uri)?.ready);
  const retirements = closed
    .filter((uri) => otherSpellings(uri).some(isHidden))
    .flatMap((uri) =>
      [...stored.keys()].filter((key) => isHidden(key) && isSameOrDescendant(identify(key), identify(uri))),
    );

  const mayBeCollapsed = [...shown].some((uri) => expansion.mayBeBelowCollapsed(uri));
  const mayBeExpanded = closed.some((uri) => expansion.mayBeExpanded(uri));
  const isAdopting = replacements.some(({ uri }) => !isSettledListing(stored.get(uri)));
  const reconciling = mayBeCollapsed || mayBeExpanded || isAdopting;
  return { rows, replacements, retirements, mayBeCollapsed, mayBeExpanded, reconciling };
}

function withoutDenied(snapshot: DirectorySnapshot): DirectorySnapshot {
  const visible = ({ entries }: DirectoryListing) => entries.filter((entry) => entry.access !== 'denied');
  return new Map([...snapshot].map(([uri, listing]) => [uri, { ...listing, entries: visible(listing) }]));
}
