import { trimTrailingSlashes, uriBaseName } from '@shared/slash-paths';
import { type PlainObject, recordOrEmpty, textOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { isSystemScopeUri, ROOT_URI, USERS_URI, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { invalidResponse } from '@workspace-ui/client/kx-client-error';
import type { CompileDirectoryItem, CompileFileInfo } from '@workspace-ui/server/compile-records';
import { get, post } from '@workspace-ui/server/requests';
import { filledText, requireRecord } from '@workspace-ui/server/response-fields';
import type { CompileDirectoryPage } from '../model/compile-data-source';
import { countCompileConflicts, searchHitsOf } from '../model/count-compile-conflicts';

const SEARCH_LIMIT = 20;

export async function readFileInfo(
  client: KxClient,
  uri: string,
  signal?: AbortSignal,
  { statOnly = false } = {},
): Promise<CompileFileInfo> {
  const stat = requireRecord(await get(client, ApiPaths.fsStat, { uri }, { signal }), 'file information');
  const isDirectory = typeof stat.isDir === 'boolean' ? stat.isDir : undefined;
  const content =
    isDirectory || statOnly
      ? undefined
      : textOrNothing(await get(client, ApiPaths.contentRead, { limit: -1, raw: false, uri }, { signal }));
  const mayWrite = stat.access == null || stat.access === 'write' || stat.access === 'manage';
  return {
    uri: filledText(stat.uri) ?? uri,
    isDirectory,
    canWrite: mayWrite && !isSystemScopeUri(uri),
    isRead: content !== undefined,
    content,
  };
}

/** Fetches the whole listing and cuts one page from it. Of all users, only `userId` is listed. */
export async function listDirectory(
  client: KxClient,
  { uri, offset, limit, userId }: { uri: string; offset: number; limit: number; userId: string },
  signal?: AbortSignal,
): Promise<CompileDirectoryPage> {
  const isUsers = uri === USERS_URI;
  const listing = isUsers ? [userDirectory(userId)] : await readListing(client, uri, signal);
  const total = listing?.length ?? 0;
  const items = listing?.slice(offset, offset + limit) ?? [];
  const end = offset + items.length;
  return {
    items,
    count: items.length,
    total,
    nextOffset: end < total ? end : undefined,
    isSynthetic: isUsers || !listing,
  };
}

export async function searchDirectory(
  client: KxClient,
  query: string,
  signal?: AbortSignal,
): Promise<CompileDirectoryPage> {
  const hits = searchHitsOf(await find(client, { limit: SEARCH_LIMIT, query, target_uri: ROOT_URI }, signal));
  const items = [...new Set(hits.map((hit) => hit.uri))].map((uri) => itemAt(uri, uriBaseName(uri)));
  return { items, count: items.length, total: items.length };
}

export const countConflicts = (
  client: KxClient,
  directoryUri: string,
  signal?: AbortSignal,
): Promise<number> => countCompileConflicts(directoryUri, (body) => find(client, body, signal));

/** Reads on while the server reports more entries. Returns undefined if it sent no list at all. */
async function readListing(
  client: KxClient,
  uri: string,
  signal?: AbortSignal,
): Promise<CompileDirectoryItem[] | undefined> {
  const items = new Map<string, CompileDirectoryItem>();
  for (let received = 0; ; ) {
    const query = { output: 'original', simple: false, uri, offset: received || undefined };
    const { result, hasMore } = await client.requestEnvelope({
      method: 'GET',
      path: ApiPaths.fsLs,
      query,
      options: { signal },
    });
    if (!Array.isArray(result)) {
      if (received || hasMore) throw invalidResponse('Directory listing is incomplete');
      return undefined;
    }
    const known = items.size;
    for (const entry of result) {
      const item = listedItem(uri, recordOrEmpty(entry));
      items.set(item.path, item);
    }
    if (!hasMore) return [...items.values()];
    if (items.size === known) throw invalidResponse('Directory listing did not advance');
    received += result.length;
  }
}

function listedItem(parentUri: string, entry: PlainObject): CompileDirectoryItem {
  const name = textOrEmpty(entry.name);
  const prefix = parentUri === ROOT_URI ? ROOT_URI : `${trimTrailingSlashes(parentUri)}/`;
  const uri = textOrNothing(entry.uri) || prefix + name;
  return { ...itemAt(uri, name || uriBaseName(uri)), kind: entry.isDir === true ? 'directory' : 'file' };
}

const userDirectory = (userId: string): CompileDirectoryItem => ({
  ...itemAt(userRootUri(userId), userId),
  kind: 'synthetic-directory',
});

const itemAt = (uri: string, name: string): CompileDirectoryItem => ({ canonicalPath: uri, path: uri, name });
const find = (client: KxClient, body: PlainObject, signal?: AbortSignal) =>
  post(client, ApiPaths.searchFind, body, { signal });
