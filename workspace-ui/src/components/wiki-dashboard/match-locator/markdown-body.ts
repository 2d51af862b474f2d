import { parseMarkdown } from '@agent-ui/chat/markdown/parse-markdown';
import { readFrontMatter } from '@ui-base/markdown/front-matter';
import type { Nodes, Root } from 'mdast';

export interface SourceRange {
  start: number;
  end: number;
}

export interface MarkdownBody {
  /** The text after the front matter. The tree's offsets point into it. */
  source: string;
  /** The offset of `source` in the whole text. */
  bodyStart: number;
  tree: Root;
}

// In order of preference: a raw-text element, a comment, any other tag.
const HTML_TOKEN =
  /<(script|pre|style|textarea)(?=[\s>]|$)[\s\S]*?(?:<\/\1\s*>|$)|<!--[\s\S]*?(?:-->|$)|<\/?[a-z](?:"[^"]*"|'[^']*'|[^'">])*>/gi;

export function parseMarkdownBody(text: string): MarkdownBody {
  // The parser skips a byte order mark without counting it, which would shift every offset by one.
  const afterFrontMatter = readFrontMatter(text)?.bodyStart ?? 0;
  const bodyStart = afterFrontMatter + (text[afterFrontMatter] === '\uFEFF' ? 1 : 0);
  const source = text.slice(bodyStart);
  return { source, bodyStart, tree: parseMarkdown(source) };
}

/** Walks a tree depth-first, parents first. `depth` is the number of enclosing block quotes. */
export function* walkMarkdown(node: Nodes, depth = 0): Generator<{ node: Nodes; depth: number }> {
  yield { node, depth };
  if (!('children' in node)) return;
  for (const child of node.children)
    yield* walkMarkdown(child, node.type === 'blockquote' ? depth + 1 : depth);
}

export const rangeOf = ({ position }: Nodes): SourceRange => ({
  start: position?.start.offset ?? 0,
  end: position?.end.offset ?? 0,
});

export const overlaps = (a: SourceRange, b: SourceRange): boolean => a.start < b.end && b.start < a.end;

export const encloses = (outer: SourceRange, inner: SourceRange): boolean =>
  outer.start <= inner.start && inner.end <= outer.end;

/** Returns the comments of an HTML node, leaving out those inside raw-text elements and attribute values. */
export function commentRanges(source: string, htmlNode: Nodes): SourceRange[] {
  const { start, end } = rangeOf(htmlNode);
  return [...source.slice(start, end).matchAll(HTML_TOKEN)]
    .filter(([token]) => token.startsWith('<!--'))
    .map((match) => ({ start: start + match.index, end: start + match.index + match[0].length }));
}
