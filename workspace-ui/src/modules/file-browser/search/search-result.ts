import { trimTrailingSlashes } from '@shared/slash-paths';
import { listOrEmpty } from '@shared/untyped-input';
import {
  numberOrNothing,
  type PlainObject,
  recordOrEmpty,
  textOrNothing,
} from '@ui-base/records/plain-object';
import { decodeUriSegment, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { SearchMode } from './search-filters';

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
}

const PLAIN_HIT = { contextType: 'resource', abstract: '', score: 0, level: 2 } as const;

export function parseSearchResult(mode: SearchMode, answer: unknown): SearchResult {
  const fields = recordOrEmpty(answer);
  if (mode === 'grep' || mode === 'glob') {
    const resources = listOrEmpty(fields.matches).flatMap(mode === 'grep' ? parseGrepMatch : parseGlobMatch);
    return { memories: [], resources, skills: [], total: resources.length };
  }
  const hitsOf = (list: unknown, type: SearchHit['contextType']) =>
    listOrEmpty(list).flatMap((item) => parseVectorHit(recordOrEmpty(item), type));
  const memories = hitsOf(fields.memories, 'memory');
  const resources = hitsOf(fields.resources, 'resource');
  const skills = hitsOf(fields.skills, 'skill');
  return { memories, resources, skills, total: memories.length + resources.length + skills.length };
}

/** One ranked list with each URI once. Grep hits follow unmerged, because each is another line. */
export function mergeSearchHits({ resources, memories, skills }: SearchResult): SearchHit[] {
  const hits = [...resources, ...memories, ...skills];
  const byUri = new Map<string, SearchHit>();
  for (const hit of hits) {
    if (hit.resultKind === 'grep') continue;
    const earlier = byUri.get(hit.uri) ?? hit;
    const [kept, other] = hit.score > earlier.score ? [hit, earlier] : [earlier, hit];
    byUri.set(hit.uri, { ...kept, abstract: kept.abstract || other.abstract });
  }
  const ranked = [...byUri.values()].sort((a, b) => b.score - a.score);
  return [...ranked, ...hits.filter((hit) => hit.resultKind === 'grep')];
}

/** The name and the shortened location of a hit. A deep file is named with its directory. */
export function describeHit({ uri, line }: Pick<SearchHit, 'uri' | 'line'>): {
  name: string;
  location: string;
} {
  const isResource = uri.startsWith(ROOT_URI);
  const segments = (isResource ? uri.slice(ROOT_URI.length) : uri).split('/').filter(Boolean);
  const isDeep = isResource && segments.length > 2;
  const name =
    segments
      .slice(isDeep ? -2 : -1)
      .map(decodeUriSegment)
      .join('/') || uri;
  return {
    name: line === undefined ? name : `${name}:${line}`,
    location: isDeep ? `${ROOT_URI}${segments[0]}/.../${segments.at(-1)}` : uri,
  };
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

function parseGrepMatch(match: unknown): SearchHit[] {
  const { uri, content, line } = recordOrEmpty(match);
  if (typeof uri !== 'string') return [];
  const abstract = textOrNothing(content)?.trim() ?? '';
  return [{ ...PLAIN_HIT, uri, abstract, resultKind: 'grep', line: numberOrNothing(line) }];
}

function parseGlobMatch(match: unknown): SearchHit[] {
  if (typeof match !== 'string') return [];
  return [
    {
      ...PLAIN_HIT,
      uri: trimTrailingSlashes(match) || match,
      isDir: match.endsWith('/'),
      resultKind: 'glob',
    },
  ];
}
