import { isAtOrBelow } from '@shared/slash-paths';
import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { walkDirectory } from '@workspace-ui/server/directory-pages';
import type { DirectoryTreeEntry } from './directory-tree-store';

/** Yields the subdirectories of a directory, page by page. Rejects with the server's refusal. */
export async function* listSubdirectories(
  client: KxClient,
  uri: string,
  signal: AbortSignal,
): AsyncGenerator<DirectoryTreeEntry[]> {
  for await (const entries of walkDirectory(client, uri, { signal })) {
    const directories = entries.filter(({ isDir }) => isDir === true);
    // A directory that lists itself would be drawn without end.
    yield directories.map((entry) => directoryEntry(entry.uri)).filter(({ path }) => !isAtOrBelow(uri, path));
  }
}

export function directoryEntry(uri: string): DirectoryTreeEntry {
  const path = canonicalHalvetUri(uri);
  return { path, name: path.slice(path.lastIndexOf('/') + 1) };
}
