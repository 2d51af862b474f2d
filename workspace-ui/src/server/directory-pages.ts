import { isPlainObject } from '@ui-base/records/plain-object';
import { isSystemScopeUri, trimResourceUri, USERS_URI, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { walkPages } from '@workspace-ui/client/walk-pages';
import type { UserRootMode } from '@workspace-ui/context/user-root-mode';
import {
  type MonitoredOperation,
  startMonitoredOperation,
} from '@workspace-ui/monitoring/monitored-operation';

export const DIRECTORY_PAGE_SIZE = 200;

/** For reading through a long directory. */
export const LARGE_PAGE_SIZE = 2000;

/** One item of a listing, as the server sends it. */
export interface DirectoryEntry {
  uri: string;
  isDir?: boolean;
  /** "read", "write", "manage", "denied", or "container" for a directory that can only be passed through. */
  access?: string;
  /** Each is "key=value". */
  tags?: string[];
  modTime?: number | string;
  /** In bytes; only of files. */
  size?: number;
  expires_at?: string | number | null;
}

export interface ListedPage {
  entries: DirectoryEntry[];
  hasMore: boolean;
  monitoring?: MonitoredOperation;
}

export interface ListPageOptions {
  /** How many entries to ask for. */
  limit?: number;
  /** The error of the attempt that this request repeats. */
  retryError?: unknown;
  userRootMode?: UserRootMode;
}

export const isUsersDirectory = (uri: string): boolean => trimResourceUri(uri) === USERS_URI;

/** The query fields that all pages of a directory share. */
export const listingParameters = (uri: string) => ({
  uri,
  output: 'agent',
  include_tags: isSystemScopeUri(uri) ? undefined : true,
  node_limit: DIRECTORY_PAGE_SIZE,
});

/**
 * Requests a directory with the caller's own query. The entries are undefined if the server sent null, which not
 * every caller takes for an empty directory.
 */
export async function requestListing(
  client: KxClient,
  query: { uri: string } & Record<string, unknown>,
  options?: RequestOptions,
): Promise<{ entries?: DirectoryEntry[]; hasMore: boolean }> {
  const { result, hasMore } = await client.requestEnvelope({
    method: 'GET',
    path: ApiPaths.fsLs,
    query,
    options,
  });
  // An empty directory may be sent as null. A response without a body is undefined, and no listing at all.
  if (result === null) return { hasMore };
  if (!isEntryList(result)) throw new Error('Invalid directory response');
  return { entries: result, hasMore };
}

/** Reads one page of a directory, past the cache. */
export async function listDirectoryPage(
  client: KxClient,
  uri: string,
  offset: number,
  options: RequestOptions = {},
  { limit = DIRECTORY_PAGE_SIZE, retryError, userRootMode = 'all' }: ListPageOptions = {},
): Promise<ListedPage> {
  const { signal, userId } = options;
  signal?.throwIfAborted();
  if (userRootMode === 'current' && isUsersDirectory(uri) && typeof userId === 'string' && userId.trim()) {
    return { entries: offset === 0 ? [{ uri: userRootUri(userId), isDir: true }] : [], hasMore: false };
  }
  const monitoring = startMonitoredOperation(client, 'file_browser_directory_load', signal, { retryError });
  if (retryError && monitoring && !monitoring.span.controller.cause(retryError)) {
    monitoring.span.gap('started-before-enabled');
  }
  try {
    const watched = monitoring?.client(client) ?? client;
    const query = { ...listingParameters(uri), node_limit: limit, offset };
    const { entries = [], hasMore } = await requestListing(watched, query, options);
    return { entries, hasMore, monitoring };
  } catch (error) {
    monitoring?.fail(error, 'protocol');
    throw error;
  }
}

/** Yields the entries of a whole directory, page by page. */
export function walkDirectory(client: KxClient, uri: string, options?: RequestOptions) {
  return walkPages({
    pageSize: DIRECTORY_PAGE_SIZE,
    readPage: (offset) => listDirectoryPage(client, uri, offset, options),
    keyOf: (entry) => entry.uri,
  });
}

function isEntryList(value: unknown): value is DirectoryEntry[] {
  return Array.isArray(value) && value.every((item) => isPlainObject(item) && typeof item.uri === 'string');
}
