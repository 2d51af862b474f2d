import { parseMarkdown } from '../../parse-markdown';
import { PARSE_LIMIT_MS } from '../time-limit';
import { startOf, walkNodes } from '../tree/walk-tree';
import { lineStart, nextLineStart } from './fence-scanner';

const INDENTED_LINE = /(?:[ \t>]|[-+*](?=[ \t])|\d+[.)](?=[ \t]))*(?: {4}|\t)/y;
const UNINDENTED_LINE = /(?:> ?)*[^\s>]/y;

/** Returns a test whether a range of the text starts in an indented line and touches indented code. */
export function indentedCodeDetector(text: string): (start: number, end: number) => boolean {
  let parsed: IndentedPart = { start: 0, end: 0, code: [] };
  return (start, end) => {
    const line = lineStart(text, start);
    if (!matchesAt(INDENTED_LINE, text, line)) return false;
    if (line < parsed.start || line >= parsed.end) parsed = parseAround(text, line);
    return parsed.code.some((code) => start < code.end && end > code.start);
  };
}

interface TextRange {
  start: number;
  end: number;
}

interface IndentedPart extends TextRange {
  code: TextRange[];
}

/**
 * Whether an indented line is code depends on the list or paragraph above it. The parser therefore reads
 * from the last unindented line to the next one, because reading the whole text would take too long.
 */
function parseAround(text: string, line: number): IndentedPart {
  let start = line;
  while (start > 0 && !matchesAt(UNINDENTED_LINE, text, start)) start = lineStart(text, start - 1);
  let end = nextLineStart(text, line);
  while (end < text.length && !matchesAt(UNINDENTED_LINE, text, end)) end = nextLineStart(text, end);
  const code: TextRange[] = [];
  walkNodes(parseMarkdown(text.slice(start, end), ['footnotes'], PARSE_LIMIT_MS).children, (node) => {
    if (node.type !== 'code') return;
    code.push({ start: start + startOf(node), end: start + node.position!.end.offset! });
  });
  return { start, end, code };
}

function matchesAt(pattern: RegExp, text: string, offset: number): boolean {
  pattern.lastIndex = offset;
  return pattern.test(text);
}
