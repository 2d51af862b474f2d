import { isText } from '../http/content-type';
import { Refusal } from '../http/refusal';
import { isWithin } from '../tree/address';
import { isDirectory, type TreeNode } from '../tree/tree';
import { tagsOf, type UserFiles } from '../tree/user-files';

export interface Query {
  text: string;
  scopes: string[];
  limit: number;
  /** 0 abstract, 1 overview, 2 full text; all when empty. */
  levels: number[];
  tags: string[];
  contextTypes: string[];
  since?: number;
  until?: number;
  timeField: 'createdAt' | 'changedAt';
  threshold: number;
  readContent: boolean;
}

type ContextType = 'memory' | 'resource' | 'skill';
export interface Hit {
  uri: string;
  context_type: ContextType;
  level: number;
  score: number;
  abstract?: string;
  overview?: string;
  content?: string;
}

export interface GrepQuery {
  pattern: string;
  scopes: string[];
  ignoreCase: boolean;
  limit: number;
  before: number;
  after: number;
  exclude?: string;
  tags: string[];
}
interface Line {
  line: number;
  content: string;
}
export interface Match extends Line {
  uri: string;
  tags: string[];
  before_context?: Line[];
  after_context?: Line[];
}

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' });
const INDEXED_CHARACTERS = 200_000;

/** Stands in for semantic search: scores a text by the share of the query's words it contains. */
export function findByWords(files: UserFiles, query: Query): Hit[] {
  const words = wordsOf(query.text);
  const hits: Hit[] = [];
  for (const { address, node } of nodesIn(files, query.scopes)) {
    // Sessions aren't searched, only the memories extracted from them.
    if (address.includes('/sessions/')) continue;
    const context_type = contextTypeOf(address);
    const time = node[query.timeField];
    if (time < (query.since ?? 0) || time > (query.until ?? Number.POSITIVE_INFINITY)) continue;
    if (query.contextTypes.length > 0 && !query.contextTypes.includes(context_type)) continue;
    if (!hasTags(node, query.tags)) continue;
    for (const [level, text] of textsByLevel(files, address, node)) {
      if (query.levels.length > 0 && !query.levels.includes(level)) continue;
      const score = scoreOf(words, node.name, text);
      if (score === 0 || score < query.threshold) continue;
      hits.push({
        uri: address,
        context_type,
        level,
        score,
        abstract: files.abstract(address),
        content: query.readContent ? text : undefined,
      });
    }
  }
  return hits.sort((a, b) => b.score - a.score).slice(0, query.limit);
}

export function grep(files: UserFiles, query: GrepQuery): { matches: Match[]; limit_reached: boolean } {
  const pattern = patternOf(query);
  const matches: Match[] = [];
  for (const { address, node } of nodesIn(files, query.scopes)) {
    if (isDirectory(node) || !isText(node.name) || !hasTags(node, query.tags)) continue;
    if (query.exclude && isWithin(address, query.exclude)) continue;
    const lines = files.text(address).split(/\r\n|\n|\r/);
    const context = (from: number, to: number) =>
      lines
        .slice(Math.max(from, 0), to)
        .map((content, index) => ({ line: Math.max(from, 0) + index + 1, content }));
    for (const [index, content] of lines.entries()) {
      if (!pattern.test(content)) continue;
      if (matches.length === query.limit) return { matches, limit_reached: true };
      matches.push({
        uri: address,
        line: index + 1,
        content,
        tags: tagsOf(node),
        before_context: query.before ? context(index - query.before, index) : undefined,
        after_context: query.after ? context(index + 1, index + 1 + query.after) : undefined,
      });
    }
  }
  return { matches, limit_reached: false };
}

/** Returns the URIs below the scope that match a glob. A directory's URI ends in "/". */
export function glob(
  files: UserFiles,
  scope: string,
  pattern: string,
  limit: number,
  tags: string[],
): string[] {
  const fits = globPattern(pattern);
  const found: string[] = [];
  for (const { address, node } of nodesIn(files, [scope])) {
    if (found.length === limit) break;
    const path = address.slice(scope.length).replace(/^\//, '');
    if (path && fits.test(path) && hasTags(node, tags))
      found.push(isDirectory(node) ? `${address}/` : address);
  }
  return found;
}

function* nodesIn(files: UserFiles, scopes: string[]) {
  const seen = new Set<string>();
  for (const scope of scopes) {
    for (const found of files.readable(scope)) {
      if (!seen.has(found.address)) yield found;
      seen.add(found.address);
    }
  }
}

function textsByLevel(files: UserFiles, address: string, node: TreeNode): [level: number, text: string][] {
  if (!isDirectory(node)) return [[2, isText(node.name) ? files.text(address) : files.abstract(address)]];
  const overview = files.overview(address);
  return [[0, files.abstract(address)], ...(overview ? [[1, overview] as [number, string]] : [])];
}

function scoreOf(words: string[], name: string, text: string): number {
  if (words.length === 0) return 1;
  const title = name.toLowerCase();
  const body = text.slice(0, INDEXED_CHARACTERS).toLowerCase();
  const points = words.map((word) => (title.includes(word) ? 1 : body.includes(word) ? 0.8 : 0));
  return points.reduce<number>((sum, point) => sum + point, 0) / words.length;
}

function wordsOf(text: string): string[] {
  return [...WORDS.segment(text.toLowerCase())]
    .filter(({ isWordLike }) => isWordLike)
    .map(({ segment }) => segment);
}

function hasTags(node: TreeNode, tags: string[]): boolean {
  return tags.length === 0 || tags.every((tag) => tagsOf(node).includes(tag));
}

function contextTypeOf(address: string): ContextType {
  if (address.includes('/memories')) return 'memory';
  return address.includes('/skills') ? 'skill' : 'resource';
}

function patternOf({ pattern, ignoreCase }: GrepQuery): RegExp {
  try {
    return new RegExp(pattern, ignoreCase ? 'i' : '');
  } catch (error) {
    throw new Refusal(400, 'INVALID_ARGUMENT', `Invalid grep pattern: ${(error as Error).message}`);
  }
}

function globPattern(pattern: string): RegExp {
  const source = pattern.replace(/\*\*\/|\*\*|\*|\?|\[[^\]]*\]|[^*?[]+|\[/g, (part) => {
    if (part === '**/') return '(?:.*/)?';
    if (part === '**') return '.*';
    if (part === '*') return '[^/]*';
    if (part === '?') return '[^/]';
    if (part.startsWith('[') && part.length > 1) return part.replace(/^\[!/, '[^');
    return part.replace(/[.+^${}()|\\[\]]/g, '\\$&');
  });
  try {
    return new RegExp(`^${source}$`);
  } catch {
    throw new Refusal(400, 'INVALID_ARGUMENT', `Invalid glob pattern: ${pattern}`);
  }
}
