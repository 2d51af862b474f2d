import {
  type DiffDocument,
  type DiffEntry,
  type DiffLine,
  type DiffSide,
  entryLines,
  lineNumberOn,
  type Span,
} from '../patch/diff-document';
import { type DiffAnchor, isDiffAnchor, type SideRange } from './diff-anchor';

/** Columns of one line. A slice of a `patch` anchor belongs to no side. */
export interface LineSlice extends Span {
  line: DiffLine;
  side?: DiffSide;
}

export interface ResolvedDiffAnchor {
  anchor: DiffAnchor;
  text: string;
  /** Empty for a `source` anchor. */
  slices: LineSlice[];
  /** The text of each side, for a `ranges` anchor. */
  segments?: { side: DiffSide; text: string }[];
}

/** Returns what an anchor covers, or nothing if it is invalid or doesn't fit the document. */
export function resolveDiffAnchor(diff: DiffDocument, anchor: unknown): ResolvedDiffAnchor | undefined {
  if (!isDiffAnchor(anchor) || anchor.revision !== diff.revision) return undefined;
  if (anchor.kind === 'source') {
    if (anchor.end > diff.rawText.length) return undefined;
    return { anchor, text: diff.rawText.slice(anchor.start, anchor.end), slices: [] };
  }
  const entry = diff.entries.find(
    ({ partIndex, entryIndex }) => partIndex === anchor.partIndex && entryIndex === anchor.entryIndex,
  );
  if (entry?.kind !== 'text') return undefined;

  const runs = sliceRuns(entry, anchor);
  if (!runs.every((run) => run.length > 0 && run.every(fitsItsLine))) return undefined;
  const texts = runs.map((run) => run.map(({ line, start, end }) => line.text.slice(start, end)).join('\n'));
  const segments =
    anchor.kind === 'ranges'
      ? anchor.ranges.map(({ side }, index) => ({ side, text: texts[index]! }))
      : undefined;
  return { anchor, text: texts.join('\n'), slices: runs.flat(), segments };
}

/** Returns one run of slices for each range of the anchor. A run is empty if its lines are missing. */
function sliceRuns(entry: DiffEntry, anchor: Exclude<DiffAnchor, { kind: 'source' }>): LineSlice[][] {
  switch (anchor.kind) {
    case 'patch':
      return [patchSlices(entry, anchor)];
    case 'lines':
      return [wholeLines(entry, anchor.side, anchor.startLine, anchor.endLine)];
    case 'text':
      return [textSlices(entry, anchor)];
    case 'ranges':
      return anchor.ranges.map((range) => textSlices(entry, range));
  }
}

function patchSlices(entry: DiffEntry, { start, end }: Span): LineSlice[] {
  const touches = (span: Span, offset: number) => span.start <= offset && offset <= span.end;
  const hunk = entry.hunks.find(({ sourceSpan }) => touches(sourceSpan, start) && touches(sourceSpan, end));
  const lines = hunk?.lines ?? [];
  const first = lines.findIndex(({ patchSpan }) => touches(patchSpan, start));
  const last = lines.findIndex(({ patchSpan }) => touches(patchSpan, end));
  if (first < 0) return [];
  return lines.slice(first, last + 1).map((line) => ({
    line,
    start: Math.max(start - line.patchSpan.start, 0),
    end: Math.min(end, line.patchSpan.end) - line.patchSpan.start,
  }));
}

function wholeLines(entry: DiffEntry, side: DiffSide, startLine: number, endLine: number): LineSlice[] {
  const lines = entryLines(entry).filter((line) => {
    const number = lineNumberOn(line, side) ?? 0;
    return startLine <= number && number <= endLine;
  });
  // Fewer lines mean that the range crosses context which the patch leaves out.
  if (lines.length !== endLine - startLine + 1) return [];
  return lines.map((line) => ({ line, side, start: 0, end: line.text.length }));
}

function textSlices(entry: DiffEntry, { side, start, end }: SideRange): LineSlice[] {
  return wholeLines(entry, side, start.line, end.line).map((slice, index, { length }) => ({
    ...slice,
    start: index === 0 ? start.column : 0,
    end: index === length - 1 ? end.column : slice.end,
  }));
}

const fitsItsLine = ({ line, start, end }: LineSlice) => start <= end && end <= line.text.length;
