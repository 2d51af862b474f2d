import { trimTrailingSlashes } from '@shared/slash-paths';
import { recordsIn } from '@shared/untyped-input';
import {
  isPlainObject,
  numberOrNothing,
  type PlainObject,
  recordOrEmpty,
  textOrNothing,
} from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { EnvelopeResult, KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { missing, requireList } from './response-fields';

/** "find" and "search" compare meanings, "grep" looks into the texts, and "glob" at the paths. */
export type SearchMode = 'find' | 'search' | 'grep' | 'glob';

const CONTEXT_TYPES = ['memory', 'resource', 'skill'] as const;

export interface SearchHit {
  uri: string;
  contextType: (typeof CONTEXT_TYPES)[number];
  abstract: string;
  score: number;
  level: number;
  /** Absent for the semantic modes. */
  resultKind?: 'grep' | 'glob';
  line?: number;
  isDir?: boolean;
}

export interface SearchResult {
  memories: SearchHit[];
  resources: SearchHit[];
  skills: SearchHit[];
  total: number;
  /** More matches may exist than the server has sent. */
  hasMore: boolean;
}

export interface GlobResult {
  matches: GlobMatch[];
  /** As in `SearchResult`. */
  hasMore: boolean;
}

/** A path that matches a pattern. */
export interface GlobMatch {
  uri: string;
  isDir: boolean;
  access?: string;
}

/** The semantic modes call the largest number of results `limit`, the others `node_limit`. */
interface SearchLimit {
  limit?: number;
  node_limit?: number;
}

const PATHS: Readonly<Record<SearchMode, string>> = {
  find: ApiPaths.searchFind,
  search: ApiPaths.searchQuery,
  grep: ApiPaths.searchGrep,
  glob: ApiPaths.searchGlob,
};
const PLAIN_HIT = { contextType: 'resource', abstract: '', score: 0, level: 2 } as const;

/** Sends a search, and returns its result as it came. */
export const requestSearch = (
  client: KxClient,
  mode: SearchMode,
  body: object,
  options?: RequestOptions,
): Promise<EnvelopeResult> => client.requestEnvelope({ method: 'POST', path: PATHS[mode], body, options });

export async function search(
  client: KxClient,
  mode: SearchMode,
  body: SearchLimit,
  options?: RequestOptions,
): Promise<SearchResult> {
  return parseSearchResult(mode, (await requestSearch(client, mode, body, options)).result, body);
}

export async function glob(
  client: KxClient,
  body: { uri: string; pattern: string; node_limit: number; extra_fields?: string[] },
  options?: RequestOptions,
): Promise<GlobResult> {
  const { result } = await requestSearch(client, 'glob', body, options);
  const matches = globMatchesIn(result);
  return { matches, hasMore: isCutOff(result, matches.length, body) };
}

/** Throws if there is no list of hits, which must not read as "nothing found". */
export function parseSearchResult(mode: SearchMode, result: unknown, limits: SearchLimit = {}): SearchResult {
  if (mode === 'grep' || mode === 'glob') {
    const resources = mode === 'grep' ? grepHitsIn(result) : globMatchesIn(result).map(toHit);
    const total = resources.length;
    return { memories: [], resources, skills: [], total, hasMore: isCutOff(result, total, limits) };
  }
  const { memories, resources, skills, total: reported } = recordOrEmpty(result);
  if (reported !== 0 && ![memories, resources, skills].some(Array.isArray)) {
    throw missing('search result');
  }
  const hitsOf = (list: unknown, type: SearchHit['contextType']) =>
    recordsIn(list).flatMap((item) => parseVectorHit(item, type));
  const hits = {
    memories: hitsOf(memories, 'memory'),
    resources: hitsOf(resources, 'resource'),
    skills: hitsOf(skills, 'skill'),
  };
  const total = hits.memories.length + hits.resources.length + hits.skills.length;
  return { ...hits, total, hasMore: isCutOff(result, total, limits) };
}

/** Not every server reports a cut, but one that sends as many results as were asked for may have more. */
function isCutOff(result: unknown, count: number, { limit, node_limit = limit }: SearchLimit): boolean {
  const { has_more, limit_reached, candidate_limit_reached } = recordOrEmpty(result);
  return (
    [has_more, limit_reached, candidate_limit_reached].includes(true) ||
    (node_limit !== undefined && count >= node_limit)
  );
}

function parseVectorHit(item: PlainObject, listType: SearchHit['contextType']): SearchHit[] {
  const uri = textOrNothing(item.uri);
  if (!uri) return [];
  return [
    {
      uri,
      contextType: CONTEXT_TYPES.find((type) => type === item.context_type) ?? listType,
      abstract: textOrNothing(item.abstract)?.trim() ?? '',
      score: numberOrNothing(item.score) ?? PLAIN_HIT.score,
      level: numberOrNothing(item.level) ?? PLAIN_HIT.level,
    },
  ];
}

const matchesIn = (result: unknown) => requireList(recordOrEmpty(result).matches, 'search result');

function grepHitsIn(result: unknown): SearchHit[] {
  return matchesIn(result).flatMap((match) => {
    const { uri, content, line } = recordOrEmpty(match);
    if (typeof uri !== 'string') return [];
    const abstract = textOrNothing(content)?.trim() ?? '';
    return [{ ...PLAIN_HIT, uri, abstract, resultKind: 'grep', line: numberOrNothing(line) }];
  });
}

/** A match is either a record or a URI, with a trailing slash for a directory. */
function globMatchesIn(result: unknown): GlobMatch[] {
  return matchesIn(result).flatMap((match) => {
    const { uri, isDir, access } = isPlainObject(match) ? match : { uri: match };
    if (typeof uri !== 'string') return [];
    return [
      {
        uri: trimTrailingSlashes(uri) || uri,
        isDir: isDir === true || uri.endsWith('/'),
        access: textOrNothing(access),
      },
    ];
  });
}

const toHit = ({ uri, isDir }: GlobMatch): SearchHit => ({ ...PLAIN_HIT, uri, isDir, resultKind: 'glob' });
