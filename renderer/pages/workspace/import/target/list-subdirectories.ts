import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { isAtOrBelow } from '@shared/slash-paths';
import { canonicalHalvetUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { normalizeTargetDirectory } from '../flow/resource-roots';
import type { DirectoryChildren, DirectoryTreeEntry } from './directory-tree-store';

/** Throws the server's refusal, or `fallbackError` if it has no text. */
export async function listSubdirectories(uri: string, fallbackError: string): Promise<DirectoryChildren> {
  const { ok, entries, error } = await DesktopApi.workbench.listDir(normalizeTargetDirectory(uri));
  if (!ok) throw new Error(error || fallbackError);
  const children = entries
    .filter((entry) => entry.isDir && entry.uri.startsWith(ROOT_URI))
    .map((entry) => directoryEntry(entry.uri, entry.name))
    // A directory that lists itself would be drawn without end.
    .filter(({ path }) => !isAtOrBelow(uri, path));
  return { children, partial: false };
}

/** An entry without a name takes the last segment of its URI. */
export function directoryEntry(uri: string, name?: string): DirectoryTreeEntry {
  const path = canonicalHalvetUri(uri);
  return { path, name: name || path.slice(path.lastIndexOf('/') + 1) };
}
