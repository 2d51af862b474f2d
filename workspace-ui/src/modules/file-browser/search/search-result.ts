import { decodeUriSegment, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { isSummaryFile } from '@workspace-ui/server/path-rules';
import type { SearchHit, SearchResult } from '@workspace-ui/server/search';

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

/** The semantic modes don't say what a hit is, but only directories have an abstract and an overview. */
export const isDirectoryHit = ({ uri, isDir, level }: Pick<SearchHit, 'uri' | 'isDir' | 'level'>): boolean =>
  isDir ?? (level < 2 && !isSummaryFile(uri));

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
