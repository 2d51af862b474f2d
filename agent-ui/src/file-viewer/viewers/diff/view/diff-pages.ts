import {
  type DiffDocument,
  type DiffEntry,
  type DiffHunk,
  type PatchSourceLine,
  spanContains,
} from '../patch/diff-document';
import { DIFF_LIMITS } from '../patch/diff-limits';
import { sourceLinesInSpan } from '../patch/source-lines';

/** The pages of a list, and the one that is shown. `starts` holds each page's offset in the patch. */
export interface Paging<Item> {
  items: Item[];
  index: number;
  starts: number[];
}

export interface EntryPage {
  hunks: Paging<DiffHunk>;
  /** Present when the patch source is shown instead of hunks. */
  source?: Paging<PatchSourceLine>;
  hasOversizedHunk: boolean;
}

/** Returns the entry that contains `offset`, else the next one, else the last. */
export const entryAt = ({ entries }: DiffDocument, offset: number) =>
  entries.find(({ sourceSpan }) => offset < sourceSpan.end) ?? entries.at(-1);

/** Returns the page of an entry on which `offset` lies, or else its first page. */
export function entryPageAt(
  diff: DiffDocument,
  entry: DiffEntry,
  offset: number,
  pageRows = DIFF_LIMITS.initialRows,
): EntryPage {
  const hunkSpan = (hunk: DiffHunk) => hunk.sourceSpan;
  const hunks = pageAt(paginate(entry.hunks, rowCount, pageRows), hunkSpan, offset);
  const oversized = hunks.items.find((hunk) => rowCount(hunk) > pageRows);
  const sourceSpan = oversized?.sourceSpan ?? (entry.diagnostic && entry.sourceSpan);
  if (!sourceSpan) return { hunks, hasOversizedHunk: false };

  const lineSpan = ({ start, fullEnd }: PatchSourceLine) => ({ start, end: fullEnd });
  const sourcePages = paginate(sourceLinesInSpan(diff, sourceSpan), () => 1, pageRows);
  return { hunks, source: pageAt(sourcePages, lineSpan, offset), hasOversizedHunk: oversized !== undefined };
}

/** Counts the lines with their notes, the header and a possible gap. */
const rowCount = ({ lines }: DiffHunk) =>
  lines.length + lines.filter((line) => line.noNewlineAtEnd).length + 2;

/** An item is never split: one that is larger than a page gets a page of its own. */
function paginate<Item>(items: Item[], rowsOf: (item: Item) => number, pageRows: number): Item[][] {
  const pages: Item[][] = [];
  let room = 0;
  for (const item of items) {
    const rows = rowsOf(item);
    if (rows > room) {
      pages.push([]);
      room = pageRows;
    }
    pages.at(-1)!.push(item);
    room -= rows;
  }
  return pages;
}

function pageAt<Item>(
  pages: Item[][],
  spanOf: (item: Item) => DiffHunk['sourceSpan'],
  offset: number,
): Paging<Item> {
  const found = pages.findIndex((page) => page.some((item) => spanContains(spanOf(item), offset)));
  const index = Math.max(found, 0);
  return { items: pages[index] ?? [], index, starts: pages.map((page) => spanOf(page[0]!).start) };
}
