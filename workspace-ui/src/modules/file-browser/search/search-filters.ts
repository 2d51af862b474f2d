import { ROOT_URI, trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { SearchMode } from '@workspace-ui/server/search';

/** In menu order. */
export const SEARCH_MODES: readonly SearchMode[] = ['find', 'search', 'grep', 'glob'];

export interface SearchFilters {
  scopes: readonly string[];
  /** Ascending, out of 0, 1 and 2. */
  levels: readonly number[];
  timeField: '' | 'created_at' | 'updated_at';
  /** "YYYY-MM-DD", or empty. */
  since: string;
  until: string;
  caseInsensitive: boolean;
}

export const EMPTY_FILTERS: SearchFilters = {
  scopes: [],
  levels: [],
  timeField: '',
  since: '',
  until: '',
  caseInsensitive: false,
};

const DEFAULT_SEARCH_SCOPES = [
  'halvet://~/resources',
  'halvet://resources',
  'halvet://~/memories',
  'halvet://~/skills',
  'halvet://agent/skills',
];

/** A text search of the whole tree covers all but sessions, private settings and the built-in resources. */
const EVERYWHERE = [
  'halvet://~/resources',
  'halvet://resources',
  'halvet://~/memories',
  'halvet://~/skills',
  'halvet://agent',
  'halvet://~/compile',
  'halvet://~/peers',
];

/** The semantic modes rank everything, so only the best results are of use. */
const BEST_RESULTS = 20;
const MATCH_LIMIT = 256;

/** Only the semantic modes take several scopes, levels and dates. */
export const isVectorMode = (mode: SearchMode): mode is 'find' | 'search' =>
  mode === 'find' || mode === 'search';

export function adaptFiltersToMode(filters: SearchFilters, mode: SearchMode): SearchFilters {
  if (isVectorMode(mode)) return { ...filters, caseInsensitive: false };
  return {
    ...EMPTY_FILTERS,
    scopes: filters.scopes.slice(0, 1),
    caseInsensitive: mode === 'grep' && filters.caseInsensitive,
  };
}

/** A time field without a date filters nothing, so it doesn't count. */
export const countFilters = ({ scopes, levels, since, until, caseInsensitive }: SearchFilters): number =>
  scopes.length + levels.length + [since, until, caseInsensitive].filter(Boolean).length;

/** The directories that a search under this browser root can be restricted to. */
export function searchScopeRoots(rootUri: string | undefined): readonly string[] {
  if (!rootUri || rootUri === ROOT_URI) return DEFAULT_SEARCH_SCOPES;
  const root = trimResourceUri(rootUri);
  if (isCoveredBy(root, DEFAULT_SEARCH_SCOPES)) return [root];
  return DEFAULT_SEARCH_SCOPES.filter((scope) => isSameOrDescendant(scope, root));
}

export const isCoveredBy = (uri: string, roots: readonly string[]): boolean =>
  roots.some((root) => isSameOrDescendant(uri, root));

/** Chooses a scope or takes it back. A chosen directory replaces the chosen ones below it. */
export function toggleScope(scopes: readonly string[], uri: string, multiple: boolean): readonly string[] {
  if (scopes.includes(uri)) return scopes.filter((scope) => scope !== uri);
  return multiple ? [...scopes.filter((scope) => !isSameOrDescendant(scope, uri)), uri] : [uri];
}

/** Members that are undefined are left out when the body is serialised. */
export function buildSearchBody(mode: SearchMode, text: string, filters: SearchFilters, rootUri = ROOT_URI) {
  const { scopes, levels, since, until, timeField } = filters;
  const query = text.trim();
  if (mode === 'glob') {
    return {
      pattern: query.includes('/') ? query : `**/${query}`,
      node_limit: MATCH_LIMIT,
      uri: scopes[0] ?? rootUri,
    };
  }
  if (mode === 'grep') {
    return {
      pattern: query,
      node_limit: MATCH_LIMIT,
      uri: scopes[0] ?? (rootUri === ROOT_URI ? EVERYWHERE : rootUri),
      case_insensitive: filters.caseInsensitive,
    };
  }
  return {
    query,
    limit: BEST_RESULTS,
    target_uri: scopes.length ? scopes : rootUri,
    level: levels.length ? levels : undefined,
    since: since || undefined,
    until: until || undefined,
    time_field: ((since || until) && timeField) || undefined,
  };
}
