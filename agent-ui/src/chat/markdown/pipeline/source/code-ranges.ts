import { findCodeBlocks } from './fence-scanner';
import { indentedCodeDetector } from './indented-code';

type Range = readonly [start: number, end: number];

/** A code span can't reach into the next paragraph, list item, heading or table row. */
const BLOCK_BORDER = String.raw`\n[ \t>]*(?:\r?\n|[-+*][ \t]|\d+[.)][ \t]|#{1,6}[ \t]|\|)`;
const BACKTICKS = new RegExp(
  String.raw`\\[\\\x60]|(\x60+)(?!\x60)(?:(?!${BLOCK_BORDER})[^])*?(?<!\x60)\1(?!\x60)|\x60+`,
  'g',
);

/** Returns a test whether a range of the text touches inline code or a code block. Ask in ascending order. */
function codeDetector(text: string): (start: number, end: number) => boolean {
  // Most texts have nothing to replace, so the scan waits for the first question.
  let ranges: Range[] | undefined;
  let index = 0;
  return (start, end) => {
    ranges ??= findCodeRanges(text);
    while (index < ranges.length && ranges[index]![1] <= start) index++;
    return index < ranges.length && ranges[index]![0] < end;
  };
}

/** Replaces the matches of a global pattern that lie wholly outside code. */
export function replaceOutsideCode(
  text: string,
  pattern: RegExp,
  replace: (match: RegExpExecArray) => string,
  { indentedCode = false } = {},
): string {
  const touchesCode = codeDetector(text);
  const touchesIndentedCode = indentedCode ? indentedCodeDetector(text) : () => false;
  const search = new RegExp(pattern);
  let result = '';
  let position = 0;
  for (let match = search.exec(text); match; match = search.exec(text)) {
    const range = [match.index, search.lastIndex] as const;
    if (touchesCode(...range) || touchesIndentedCode(...range)) {
      search.lastIndex = match.index + 1;
    } else {
      result += text.slice(position, match.index) + replace(match);
      position = search.lastIndex;
    }
  }
  return position ? result + text.slice(position) : text;
}

function findCodeRanges(text: string): Range[] {
  const ranges: Range[] = [];
  let position = 0;
  const addSpansUpTo = (end: number) => {
    for (const { 0: span, 1: opening, index } of text.slice(position, end).matchAll(BACKTICKS)) {
      if (opening) ranges.push([position + index, position + index + span.length]);
    }
  };
  for (const { start, end } of findCodeBlocks(text)) {
    addSpansUpTo(start);
    ranges.push([start, end]);
    position = end;
  }
  addSpansUpTo(text.length);
  return ranges;
}
