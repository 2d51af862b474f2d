import type { RootContent } from 'mdast';
import type { Point } from 'unist';
import { type MarkdownExtension, parseMarkdown } from '../parse-markdown';
import { type AnyDefinition, writtenLabel } from './definitions';
import { PARSE_LIMIT_MS } from './time-limit';
import { startOf, walkNodes } from './tree/walk-tree';

/** The start of a line. */
export interface LineStart {
  offset: number;
  line: number;
}

export interface SourceRange {
  start: LineStart;
  end: number;
  /** Whole lines inside the range that the parser doesn't get to see. */
  skipped?: { from: LineStart; to: LineStart };
}

export function textOfRange(source: string, { start, end, skipped }: SourceRange): string {
  return skipped
    ? source.slice(start.offset, skipped.from.offset) + source.slice(skipped.to.offset, end)
    : source.slice(start.offset, end);
}

/** Parses a part of a document whose other parts hold `definitions`. Positions refer to the whole document. */
export function parseRange(
  source: string,
  range: SourceRange,
  definitions: readonly AnyDefinition[],
  extensions: readonly MarkdownExtension[],
): RootContent[] {
  // The parser recognises a reference only when it has seen the label. The rule closes the last footnote.
  const labels = definitions.map((definition) => `[${writtenLabel(definition)}]: x\n\n`);
  const preamble = labels.length ? `${labels.join('')}***\n\n` : '';
  const preambleLines = labels.length ? 2 * labels.length + 2 : 0;
  const nodes = parseMarkdown(
    preamble + textOfRange(source, range),
    extensions,
    PARSE_LIMIT_MS,
  ).children.filter((node) => startOf(node) >= preamble.length);

  const { start, skipped } = range;
  const shift = (point: Point, isEnd: boolean): Point => {
    const offset = point.offset! - preamble.length + start.offset;
    const line = point.line - 1 - preambleLines + start.line;
    if (!skipped || offset < skipped.from.offset + Number(isEnd))
      return { line, column: point.column, offset };
    const { from, to } = skipped;
    return {
      line: line + to.line - from.line,
      column: point.column,
      offset: offset + to.offset - from.offset,
    };
  };
  walkNodes(nodes, (node) => {
    if (node.position)
      node.position = { start: shift(node.position.start, false), end: shift(node.position.end, true) };
  });
  return nodes;
}
