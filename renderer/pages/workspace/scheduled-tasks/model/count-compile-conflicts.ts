/*
 * Turns a wiki conflict summary into a single number for one directory.
 */
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { summarizeWikiConflicts } from '@workspace-ui/server/wiki-conflicts';

/** Counts the files with unresolved conflicts below a directory. */
export async function countCompileConflicts(
  client: KxClient,
  directoryUri: string,
  options?: RequestOptions,
): Promise<number> {
  const uri = directoryUri.trim();
  // The function is async, so a wrong prefix reaches the caller as a rejected promise, before the
  // client is used.
  if (!uri.startsWith(ROOT_URI))
    throw new TypeError('Compile conflict search requires a Halvet directory URI');
  return (await summarizeWikiConflicts(client, uri, options)).conflictFileCount;
}
