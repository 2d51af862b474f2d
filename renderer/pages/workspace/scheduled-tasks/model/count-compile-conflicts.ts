import { trimTrailingSlashes } from '@shared/slash-paths';
import { isPlainObject, type PlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { invalidResponse } from '@workspace-ui/client/kx-client-error';

/** The search stops here, so this count means "at least". */
export const MAX_CONFLICT_COUNT = 100;

/** Search hits of this level are files; the lower levels are summaries of directories. */
const FILE_LEVEL = 2;

/** Counts the files with unresolved conflicts below a directory. `search` returns the search's `result`. */
export async function countCompileConflicts(
  directoryUri: string,
  search: (body: PlainObject) => Promise<unknown>,
): Promise<number> {
  const uri = directoryUri.trim();
  if (!uri.startsWith(ROOT_URI))
    throw new TypeError('Compile conflict search requires a Halvet directory URI');
  const target = ROOT_URI + trimTrailingSlashes(uri.slice(ROOT_URI.length));
  const result = await search({
    query: '',
    target_uri: target,
    tags: ['has_conflict=true'],
    level: FILE_LEVEL,
    limit: MAX_CONFLICT_COUNT,
  });
  const prefix = target.endsWith('/') ? target : `${target}/`;
  const files = searchHitsOf(result)
    .filter((hit) => hit.level === FILE_LEVEL && hit.uri.startsWith(prefix) && hit.uri !== prefix)
    .map((hit) => hit.uri);
  return Math.min(MAX_CONFLICT_COUNT, new Set(files).size);
}

/** Returns the hits of a search result. Throws if there is no result, which must not read as "none found". */
export function searchHitsOf(result: unknown): { uri: string; level: unknown }[] {
  const { resources, memories, skills } = recordOrEmpty(result);
  const lists = [resources, memories, skills].filter(Array.isArray);
  if (!lists.length) throw invalidResponse('The server sent no search result');
  return lists
    .flat()
    .filter(isPlainObject)
    .flatMap(({ uri, level }) => (typeof uri === 'string' ? [{ uri, level }] : []));
}
