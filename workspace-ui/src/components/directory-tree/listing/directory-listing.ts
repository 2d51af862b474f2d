import type { MonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import type { DirectoryEntry } from '@workspace-ui/server/directory-pages';

export interface DirectoryListing {
  /** The entries of all loaded pages, each URI once. */
  entries: readonly DirectoryEntry[];
  /** A fetch has ended, with data or with an error. */
  ready: boolean;
  loading: boolean;
  hasMore: boolean;
  error: Error | null;
  monitoring: readonly MonitoredOperation[];
}

/** The listings of a tree, by the URI under which each was asked for. */
export type DirectorySnapshot = ReadonlyMap<string, DirectoryListing>;

export const isSettledListing = (listing: DirectoryListing | undefined): listing is DirectoryListing =>
  listing?.ready === true && !listing.loading && !listing.error;

/** Returns the key under which the snapshot holds the node, or the URI itself. */
export function findCanonicalKey(
  snapshot: DirectorySnapshot,
  uri: string,
  identify: (uri: string) => string,
): string {
  if (snapshot.has(uri)) return uri;
  return [...snapshot.keys()].find((key) => identify(key) === identify(uri)) ?? uri;
}
