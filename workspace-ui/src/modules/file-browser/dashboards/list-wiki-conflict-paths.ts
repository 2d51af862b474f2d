import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { walkPages } from '@workspace-ui/client/walk-pages';
import { type DirectoryEntry, requestListing } from '@workspace-ui/server/directory-pages';
import { canonicalUri } from '@workspace-ui/server/files';
import { CONFLICT_TAG } from '@workspace-ui/server/wiki-conflicts';
import { selfAndAncestors } from './dashboard-detector';

export interface ConflictListing {
  roots: string[];
  /** The conflicting files and their ancestors, up to their root. */
  paths: Set<string>;
}

const PAGE_SIZE = 100;

/** Finds conflicting files by walking directories. The fallback where the search by tag doesn't work. */
export async function listWikiConflictPaths(
  client: KxClient,
  roots: readonly string[],
  options?: RequestOptions,
): Promise<ConflictListing> {
  const listing: ConflictListing = { roots: [], paths: new Set() };
  for (const given of roots) {
    const root = trimResourceUri(await canonicalUri(client, given, options));
    listing.roots.push(root);
    for await (const file of conflictingFiles(client, root, options)) {
      for (const path of selfAndAncestors(file)) if (isSameOrDescendant(path, root)) listing.paths.add(path);
    }
  }
  return listing;
}

/** The smallest sorted set of directories that covers the candidates, as far as they lie inside the browser's root. */
export function conflictScanRoots(candidates: readonly string[], browserRoot: string): string[] {
  const inside = candidates.flatMap((uri) => clampToRoot(uri, browserRoot));
  const unique = [...new Set(inside)];
  return unique
    .filter((uri) => !unique.some((other) => other !== uri && isSameOrDescendant(uri, other)))
    .sort();
}

/** Returns the part of a directory that the browser shows: itself, the browser's root, or nothing. */
export function clampToRoot(uri: string, browserRoot: string): string[] {
  if (isSameOrDescendant(uri, browserRoot)) return [uri];
  return isSameOrDescendant(browserRoot, uri) ? [browserRoot] : [];
}

async function* conflictingFiles(client: KxClient, root: string, options?: RequestOptions) {
  const stack = [root];
  const visited = new Set(stack);
  for (let directory = stack.pop(); directory !== undefined; directory = stack.pop()) {
    for await (const entries of listDirectory(client, directory, options)) {
      for (const { uri: listed, isDir, access, tags } of entries) {
        const uri = trimResourceUri(listed);
        if (access === 'denied' || !isChildOf(uri, directory) || visited.has(uri)) continue;
        visited.add(uri);
        if (isDir) stack.push(uri);
        if (Array.isArray(tags) && tags.includes(CONFLICT_TAG)) yield uri;
      }
    }
  }
}

function listDirectory(client: KxClient, uri: string, options?: RequestOptions) {
  const query = { uri, recursive: false, output: 'agent', include_abstract: false, include_tags: true };
  return walkPages<DirectoryEntry>({
    pageSize: PAGE_SIZE,
    listing: 'Wiki conflict listing',
    keyOf: (entry) => entry.uri,
    async readPage(offset) {
      const page = { ...query, limit: PAGE_SIZE, offset };
      const { entries, hasMore } = await requestListing(client, page, options);
      if (!entries) throw new Error('Invalid Wiki conflict listing');
      return { entries, hasMore };
    },
  });
}

function isChildOf(uri: string, directory: string): boolean {
  const prefix = directory.endsWith('/') ? directory : `${directory}/`;
  return uri.startsWith(prefix) && /^[^/]+$/.test(uri.slice(prefix.length));
}
