import { INVALID_RESPONSE } from '@shared/server-envelope';
import { isPlainObject } from '@ui-base/records/plain-object';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { canonicalUri } from './files';
import { requestSearch } from './search';

/** The files below a directory that have unresolved conflicts. */
export interface WikiConflictSummary {
  files: string[];
  conflictFileCount: number;
  /** The server may know more conflicting files than are listed. */
  limited: boolean;
}

/** The server answered the tag search in a form that can't be trusted. */
export class WikiConflictSearchError extends TypeError {
  override readonly name = 'WikiConflictSearchError';
  readonly code = INVALID_RESPONSE;
}

/** Marks a file with unresolved conflicts. */
export const CONFLICT_TAG = 'has_conflict=true';

/** No search returns more files, so this count means "at least". */
export const MAX_CONFLICT_FILES = 100;

const FULL_TEXT_LEVEL = 2;

/** Finds the files below a directory that have unresolved conflicts, with one search by tag. */
export async function summarizeWikiConflicts(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<WikiConflictSummary> {
  const directory = trimResourceUri(await canonicalUri(client, uri, options));
  const body = {
    query: '',
    target_uri: directory,
    tags: [CONFLICT_TAG],
    level: FULL_TEXT_LEVEL,
    limit: MAX_CONFLICT_FILES,
  };
  const { result, hasMore } = await requestSearch(client, 'find', body, options);
  const { hits, total } = parseWikiConflictSearch(result);

  const prefix = directory.endsWith('/') ? directory : `${directory}/`;
  const below = hits
    .filter((hit) => hit.level === FULL_TEXT_LEVEL && hit.uri.startsWith(prefix))
    .map((hit) => hit.uri)
    .filter((file) => /^[^/]/.test(file.slice(prefix.length)));
  const files = [...new Set(below)].slice(0, MAX_CONFLICT_FILES).sort();
  const limited = hasMore || hits.length >= MAX_CONFLICT_FILES || total > hits.length;
  return { files, conflictFileCount: files.length, limited };
}

function parseWikiConflictSearch(result: unknown) {
  const invalid = () => new WikiConflictSearchError('Invalid Wiki conflict search response');
  if (!isPlainObject(result)) throw invalid();
  const lists = [result.resources, result.memories, result.skills].filter((list) => list != null);
  if ((!lists.length && result.total !== 0) || !lists.every(Array.isArray)) throw invalid();

  const total = result.total ?? 0;
  if (typeof total !== 'number' || !Number.isInteger(total) || total < 0) {
    throw new WikiConflictSearchError('Invalid Wiki conflict search total');
  }
  const hits = lists.flat().map((hit: unknown) => {
    if (isPlainObject(hit) && typeof hit.uri === 'string' && typeof hit.level === 'number') {
      return { uri: hit.uri, level: hit.level };
    }
    throw new WikiConflictSearchError('Invalid Wiki conflict search hit');
  });
  return { hits, total };
}
