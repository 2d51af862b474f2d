export interface Fence {
  start: number;
  /** The offset behind the fence's last line, line feed included. */
  end: number;
  /** The opening run of backticks or tildes, or the beginning of a `pre` tag. */
  marker: string;
  /** The prefix that keeps a line in the fence's quote or list item. */
  linePrefix: string;
  /** Whether the text ends inside the fence. */
  open: boolean;
}

const PRE_ELEMENT = '<pre';
const OPENING_LINE =
  /^([ \t>]*(?:(?:[-+*]|\d{1,9}[.)])[ \t][ \t>]*)*)(`{3,}(?=[^`\n]*$)|~{3,}|<pre(?=[\s>])).*/gim;
const LIST_MARKER = /^[ \t]*(?:[-+*]|\d{1,9}[.)])[ \t]+/;

/** Finds the fenced code blocks of a text without parsing it, also those in quotes and list items. */
export const findFences = (text: string): Fence[] =>
  findCodeBlocks(text).filter(({ marker }) => marker !== PRE_ELEMENT);

/** Finds the fenced code blocks and the `pre` elements. */
export function findCodeBlocks(text: string): Fence[] {
  const fences: Fence[] = [];
  const opening = new RegExp(OPENING_LINE);
  for (let match = opening.exec(text); match; match = opening.exec(text)) {
    const [, prefix, marker] = match as string[];
    const fence = /^</.test(marker!)
      ? readPre(text, match.index)
      : readFence(text, match.index, prefix!, marker!);
    fences.push(fence);
    opening.lastIndex = fence.end;
  }
  return fences;
}

export function findOpenFence(text: string): Fence | undefined {
  const last = findFences(text).at(-1);
  return last?.open ? last : undefined;
}

/** Returns the offset behind the line feed of the line that contains `offset`, or the end of the text. */
export function nextLineStart(text: string, offset: number): number {
  return text.indexOf('\n', offset) + 1 || text.length;
}

export function lineStart(text: string, offset: number): number {
  return offset === 0 ? 0 : text.lastIndexOf('\n', offset - 1) + 1;
}

function readFence(text: string, start: number, prefix: string, marker: string): Fence {
  const quoteDepth = prefix.split('>').length - 1;
  const indent = quoteDepth ? 0 : listIndent(text, start, prefix);
  const quotes = `(?:[ \\t]*>){${quoteDepth}}`;
  const closingLine = `${quotes}[ \\t]*${marker}+[ \\t]*\\r?$`;
  const lineInside = quoteDepth ? quotes : ` {${indent}}|[ ]*\\t|[ \\t]*\\r?$`;
  const ending = new RegExp(`^(?:(?!${lineInside})(?=.)|(${closingLine}))`, 'gm');
  ending.lastIndex = nextLineStart(text, start);
  const match = ending.exec(text);
  const fence = { start, marker, linePrefix: prefix.replace(/[^>\t]/g, ' ') };
  if (!match) return { ...fence, end: text.length, open: true };
  // A line that leaves the quote or list item ends the fence without being part of it.
  return { ...fence, end: match[1] ? nextLineStart(text, match.index) : match.index, open: false };
}

function readPre(text: string, start: number): Fence {
  const closingTag = /<\/pre\s*>/gi;
  closingTag.lastIndex = start;
  const open = !closingTag.test(text);
  const end = open ? text.length : nextLineStart(text, closingTag.lastIndex);
  return { start, end, marker: PRE_ELEMENT, linePrefix: '', open };
}

/** Returns the indentation of the list item that holds the fence, or 0 outside lists. */
function listIndent(text: string, start: number, prefix: string): number {
  if (prefix.trim() || !prefix) return prefix.length;
  for (let end = start; end > 0; ) {
    const previous = lineStart(text, end - 1);
    const line = text.slice(previous, end);
    const itemIndent = LIST_MARKER.exec(line)?.[0].length;
    if (itemIndent && itemIndent <= prefix.length) return itemIndent;
    if (/^\S/.test(line)) break;
    end = previous;
  }
  return 0;
}
