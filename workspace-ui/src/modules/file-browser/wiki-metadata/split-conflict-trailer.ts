import { isAtLineStart } from '@ui-base/markdown/is-inside-code';
import {
  commentRanges,
  type MarkdownBody,
  parseMarkdownBody,
  rangeOf,
} from '@workspace-ui/components/wiki-dashboard/match-locator/markdown-body';
import { BLOCK_NAME, BODY_SEPARATOR, type ConflictBlock, type ConflictTrailer } from './conflict-trailer';

interface BlockSpan {
  start: number;
  /** The offset after `-->`, or the end of the text for an unclosed block. */
  end: number;
  closed: boolean;
  payload: ConflictBlock;
}

const OPENER = new RegExp(`<!--\\s*${BLOCK_NAME}(?![\\p{L}\\p{N}_])`, 'gu');
const CLOSER = '-->';

/** Splits a wiki page. Text that only looks like a block, for example in a code fence, stays in the document. */
export function splitConflictTrailer(text: string): ConflictTrailer {
  const separated = splitAtSeparator(text);
  let document = separated?.document ?? text;
  const blocks = separated?.blocks ?? [];
  let complete = true;
  const hasBareSeparator = separated?.blocks.length === 0;
  while (!hasBareSeparator && document.includes(BLOCK_NAME)) {
    const last = findLastBlock(document);
    if (!last) break;
    blocks.unshift(last.payload);
    complete &&= last.closed;
    document = document.slice(0, last.start);
  }
  return { document, payloads: blocks.map((block) => block.text), blocks, complete };
}

function splitAtSeparator(text: string): { document: string; blocks: ConflictBlock[] } | undefined {
  let index = text.indexOf(BODY_SEPARATOR);
  while (index >= 0) {
    const after = index + BODY_SEPARATOR.length;
    const blocks = readOnlyBlocks(text, after);
    if (blocks) return { document: text.slice(0, index), blocks };
    index = text.indexOf(BODY_SEPARATOR, after);
  }
  return undefined;
}

/** Returns the blocks from `from` on, or nothing when anything else stands there. */
function readOnlyBlocks(text: string, from: number): ConflictBlock[] | undefined {
  const blocks: ConflictBlock[] = [];
  let position = from;
  for (const span of blockSpans(text)) {
    if (span.start < position) continue;
    const gap = text.slice(position, span.start);
    const stray = blocks.length ? gap.replaceAll(BODY_SEPARATOR, '') : gap;
    if (stray.trim() || !span.closed) return undefined;
    blocks.push(span.payload);
    position = span.end;
  }
  return text.slice(position).trim() ? undefined : blocks;
}

/** Every opener with the block that it would start, whether or not markdown sees a comment there. */
function* blockSpans(text: string): Generator<BlockSpan> {
  for (const opener of text.matchAll(OPENER)) {
    const nameEnd = opener.index + opener[0].length;
    const closer = text.indexOf(CLOSER, nameEnd);
    const closed = closer >= 0;
    const raw = text.slice(nameEnd, closed ? closer : undefined);
    const payload = { text: raw.trim(), start: nameEnd + raw.length - raw.trimStart().length };
    yield { start: opener.index, end: closed ? closer + CLOSER.length : text.length, closed, payload };
  }
}

function findLastBlock(document: string): BlockSpan | undefined {
  const body = parseMarkdownBody(document);
  const commentStarts = topLevelCommentStarts(body);
  const textEnd = document.trimEnd().length;
  for (const span of blockSpans(document)) {
    const offset = span.start - body.bodyStart;
    const endsDocument = span.closed ? span.end >= textEnd : isAtLineStart(document, span.start);
    if (offset < 0 || !endsDocument) continue;
    if (commentStarts.has(offset) || (span.closed && endsHeading(body, offset))) return span;
  }
  return undefined;
}

function topLevelCommentStarts({ source, tree }: MarkdownBody): Set<number> {
  const comments = tree.children
    .flatMap((node) => (node.type === 'paragraph' || node.type === 'heading' ? node.children : [node]))
    .filter((node) => node.type === 'html')
    .flatMap((node) => commentRanges(source, node));
  return new Set(comments.map(({ start }) => start));
}

/** A heading ends with its line, so a block of several lines appended to it is no comment to the parser. */
function endsHeading({ source, tree }: MarkdownBody, offset: number): boolean {
  const heading = tree.children
    .filter((node) => node.type === 'heading')
    .map(rangeOf)
    .find(({ start, end }) => start <= offset && offset < end);
  if (!heading) return false;
  const probe = parseMarkdownBody(`${source.slice(heading.start, offset)}<!-- ${BLOCK_NAME} -->`);
  return probe.tree.children.some(
    (node) =>
      node.type === 'heading' &&
      node.children.some((child) => child.type === 'html' && rangeOf(child).start === offset - heading.start),
  );
}
