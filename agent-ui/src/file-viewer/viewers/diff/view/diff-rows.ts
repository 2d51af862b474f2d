import { hunkRanges } from '../patch/build-hunks';
import type { DiffEntry, DiffHunk, DiffLine, DiffSide } from '../patch/diff-document';
import { groupChangeRuns } from '../patch/intraline-edits';

/** The unified layout has one column, which shows both sides. */
export type ColumnSide = DiffSide | 'both';

export type DiffRow = { key: string } & (
  | { kind: 'gap' | 'eof' | 'filler' }
  | { kind: 'hunk'; hunk: DiffHunk; isCollapsed: boolean }
  | { kind: 'line'; line: DiffLine }
);

/** Returns the rows of one column. The old and the new column always have the same number. */
export function columnRows(
  entry: DiffEntry,
  hunks: DiffHunk[],
  collapsed: ReadonlySet<string>,
  side: ColumnSide,
): DiffRow[] {
  const firstIndex = hunks[0] ? entry.hunks.indexOf(hunks[0]) : 0;
  return hunks.flatMap((hunk, index): DiffRow[] => {
    const isCollapsed = collapsed.has(hunk.id);
    const hasGap = followsGap(hunk, entry.hunks[firstIndex + index - 1]);
    return [
      ...(hasGap ? [{ key: `${hunk.id}/gap`, kind: 'gap' as const }] : []),
      { key: hunk.id, kind: 'hunk', hunk, isCollapsed },
      ...(isCollapsed ? [] : lineRows(hunk, side)),
    ];
  });
}

function followsGap(hunk: DiffHunk, previous: DiffHunk | undefined): boolean {
  const ranges = hunkRanges(hunk);
  const before = previous && hunkRanges(previous);
  return ranges.old.start > (before?.old.end ?? 1) || ranges.new.start > (before?.new.end ?? 1);
}

function lineRows({ lines }: DiffHunk, side: ColumnSide): DiffRow[] {
  if (side === 'both') return lines.flatMap((line) => rowsFacing(line, undefined));
  return groupChangeRuns(lines).flatMap((item) => {
    if ('id' in item) return rowsFacing(item, undefined);
    const [own, other] = side === 'old' ? [item.deletes, item.inserts] : [item.inserts, item.deletes];
    const length = Math.max(own.length, other.length);
    return Array.from({ length }, (_, index) => rowsFacing(own[index], other[index])).flat();
  });
}

/** Returns the rows of a line, with fillers wherever only its partner in the other column has one. */
function rowsFacing(line: DiffLine | undefined, partner: DiffLine | undefined): DiffRow[] {
  const key = (line ?? partner)!.id;
  const rows: DiffRow[] = [line ? { key, kind: 'line', line } : { key, kind: 'filler' }];
  if (line?.noNewlineAtEnd || partner?.noNewlineAtEnd) {
    rows.push({ key: `${key}/eof`, kind: line?.noNewlineAtEnd ? 'eof' : 'filler' });
  }
  return rows;
}
