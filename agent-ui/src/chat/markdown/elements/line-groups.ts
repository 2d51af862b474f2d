import { type TokenSegment, tokenizeToLines } from '@agent-ui/syntax/tokenize-to-lines';

/** A few lines of code that are rendered and laid out as a unit. */
export interface LineGroup {
  /** The lines, with the line feed behind the last one unless the code ends there. */
  text: string;
  segments: TokenSegment[];
}

const GROUP_LINES = 20;
/** Highlighting more than this at once would block the page. */
const MAX_HIGHLIGHTED_LENGTH = 100_000;

/** Highlights the whole code. Groups that come out as in `previous` keep their identity. */
export function highlightWhole(
  code: string,
  grammar: string | undefined,
  previous: readonly LineGroup[] = [],
): LineGroup[] {
  return highlight(code, grammar).map((group, index) => {
    const known = previous[index];
    return known && JSON.stringify(known) === JSON.stringify(group) ? known : group;
  });
}

/**
 * Highlights only what follows the unchanged full groups. A token that spans the border, such as a long
 * comment, is coloured wrongly until the next `highlightWhole`.
 */
export function highlightGrowth(
  code: string,
  grammar: string | undefined,
  previous: readonly LineGroup[],
): LineGroup[] {
  const kept: LineGroup[] = [];
  let offset = 0;
  for (const group of previous.slice(0, -1)) {
    if (!code.startsWith(group.text, offset)) break;
    kept.push(group);
    offset += group.text.length;
  }
  return [...kept, ...highlight(code.slice(offset), grammar)];
}

function highlight(code: string, grammar: string | undefined): LineGroup[] {
  const lines =
    (code.length <= MAX_HIGHLIGHTED_LENGTH && tokenizeToLines(code, grammar)) ||
    code.split('\n').map((text) => [{ text, types: [] }]);
  const groups: LineGroup[] = [];
  for (const [index, line] of lines.entries()) {
    if (index % GROUP_LINES === 0) groups.push({ text: '', segments: [] });
    const group = groups.at(-1)!;
    for (const segment of index < lines.length - 1 ? [...line, { text: '\n', types: [] }] : line) {
      const last = group.segments.at(-1);
      if (last && !last.types.length && !segment.types.length) last.text += segment.text;
      else group.segments.push({ ...segment });
      group.text += segment.text;
    }
  }
  return groups;
}
