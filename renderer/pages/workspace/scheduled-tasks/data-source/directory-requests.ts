import { uriBaseName } from '@shared/slash-paths';
import { isSystemScopeUri, ROOT_URI, USERS_URI, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { invalidResponse } from '@workspace-ui/client/kx-client-error';
import type { CompileDirectoryItem, CompileFileInfo } from '@workspace-ui/server/compile-records';
import { readText } from '@workspace-ui/server/content';
import { requestListing } from '@workspace-ui/server/directory-pages';
import { readStat } from '@workspace-ui/server/files';
import { mayWrite } from '@workspace-ui/server/permissions';
import { filledText } from '@workspace-ui/server/response-fields';
import { search } from '@workspace-ui/server/search';
import type { CompileDirectoryPage } from '../model/compile-data-source';

const SEARCH_LIMIT = 20;

export async function readFileInfo(
  client: KxClient,
  uri: string,
  signal?: AbortSignal,
  { statOnly = false } = {},
): Promise<CompileFileInfo> {
  const stat = await readStat(client, uri, { signal });
  const isDirectory = typeof stat.isDir === 'boolean' ? stat.isDir : undefined;
  const content = isDirectory || statOnly ? undefined : await readText(client, uri, {}, { signal });
  return {
    uri: filledText(stat.uri) ?? uri,
    isDirectory,
    canWrite: mayWrite(stat.access) && !isSystemScopeUri(uri),
    barrier: barrierOf(stat.access),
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
  const body = { limit: SEARCH_LIMIT, query, target_uri: ROOT_URI };
  const { resources, memories, skills } = await search(client, 'find', body, { signal });
  const uris = [...resources, ...memories, ...skills].map((hit) => hit.uri);
  const items = [...new Set(uris)].map((uri) => itemAt(uri, uriBaseName(uri)));
  return { items, count: items.length, total: items.length };
}

/** Reads on while the server reports more entries. Returns undefined if it sent no list at all. */
async function readListing(
  client: KxClient,
  uri: string,
  signal?: AbortSignal,
): Promise<CompileDirectoryItem[] | undefined> {
  const items = new Map<string, CompileDirectoryItem>();
  for (let received = 0; ; ) {
    const query = { output: 'original', simple: false, uri, offset: received || undefined };
    const { entries, hasMore } = await requestListing(client, query, { signal });
    if (!entries) {
      if (received || hasMore) throw invalidResponse('Directory listing is incomplete');
      return undefined;
    }
    const known = items.size;
    for (const { uri: path, isDir, access } of entries) {
      const item = itemAt(path, uriBaseName(path));
      items.set(path, { ...item, kind: isDir ? 'directory' : 'file', barrier: barrierOf(access) });
    }
    if (!hasMore) return [...items.values()];
    if (items.size === known) throw invalidResponse('Directory listing did not advance');
    received += entries.length;
  }
}

const userDirectory = (userId: string): CompileDirectoryItem => ({
  ...itemAt(userRootUri(userId), userId),
  kind: 'synthetic-directory',
});

const barrierOf = (access: unknown) => (access === 'denied' || access === 'container' ? access : undefined);

const itemAt = (uri: string, name: string): CompileDirectoryItem => ({ canonicalPath: uri, path: uri, name });
