import { type IdentifyUri, listedSpelling } from '@ui-base/resource-uri/tree-uri';
import type { DirectoryEntry } from '@workspace-ui/server/directory-pages';
import type { DirectorySnapshot } from './listing/directory-listing';
import { directoryEntryRow } from './tree-row';

/** "unknown" is a node that no loaded listing holds. */
export type ResourceType = 'file' | 'directory' | 'unknown';

type OptionalUri = string | null | undefined;

/** Returns what the loaded listings say about their nodes, open or not. The sets hold identified URIs. */
export function treeEntryMetadata(rootUri: string, dirs: DirectorySnapshot, identify: IdentifyUri) {
  const entries = [...dirs.values()].flatMap((listing) => listing.entries);
  const listed = new Map<string, DirectoryEntry>();
  const directoryUris = new Set([identify(rootUri)]);
  const listedWritableUris = new Set<string>();
  for (const entry of entries) {
    const id = identify(entry.uri);
    if (!listed.has(id)) listed.set(id, entry);
    if (entry.isDir === true) directoryUris.add(id);
    if (entry.access === 'write' || entry.access === 'manage') listedWritableUris.add(id);
  }
  for (const [uri, { error }] of dirs) {
    const id = identify(uri);
    // A file can have a listing, too: a failed one, or that of a directory whose place it has taken.
    if (!error && listed.get(id)?.isDir !== false) directoryUris.add(id);
  }
  const isListed = (uri: string) => listed.has(identify(uri));
  const listedEntryOf = (uri: OptionalUri) =>
    uri ? listed.get(identify(listedSpelling(uri, isListed))) : undefined;

  return {
    directoryUris,
    listedWritableUris,
    metadataRows: entries.map((entry) => directoryEntryRow(entry)),
    listedEntryOf,
    accessOf(uri: OptionalUri): 'denied' | 'container' | undefined {
      const access = listedEntryOf(uri)?.access;
      return access === 'denied' || access === 'container' ? access : undefined;
    },
    resourceTypeOf(uri: OptionalUri): ResourceType {
      if (!uri) return 'file';
      const entry = listedEntryOf(uri);
      if (directoryUris.has(identify(entry?.uri ?? uri))) return 'directory';
      return entry ? 'file' : 'unknown';
    },
  };
}
