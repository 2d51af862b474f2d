/*
 * Defines the forms in which a place in a diff is stored and checks unknown values against them.
 * The guards look at shape and order alone; whether the revision, entry and columns exist in a
 * document is left to `resolveDiffAnchor`. Points and spans are compared so that an empty or
 * reversed selection is rejected.
 */
import { isPlainObject } from '@ui-base/records/plain-object';
import type { DiffSide, Span } from '../patch/diff-document';

/** Lines count from 1 on their side, columns from 0. */
interface LinePoint {
  line: number;
  column: number;
}

export interface SideRange {
  side: DiffSide;
  start: LinePoint;
  end: LinePoint;
}

interface InEntry {
  revision: string;
  partIndex: number;
  entryIndex: number;
}

export type LinesAnchor = InEntry & { kind: 'lines'; side: DiffSide; startLine: number; endLine: number };

/** A place in a patch. It holds only for the text that has its `revision`. */
export type DiffAnchor =
  | ({ kind: 'source'; revision: string } & Span)
  | LinesAnchor
  | (InEntry & { kind: 'text' } & SideRange)
  | (InEntry & { kind: 'ranges'; ranges: SideRange[] })
  | (InEntry & { kind: 'patch' } & Span);

export function isDiffAnchor(value: unknown): value is DiffAnchor {
  if (!isPlainObject(value) || typeof value.revision !== 'string') return false;
  const isSpan = isCount(value.start) && isCount(value.end) && value.start < value.end;
  if (value.kind === 'source') return isSpan;
  // A `source` anchor has returned by now, since it addresses the raw text and carries no entry.
  if (!isCount(value.partIndex) || !isCount(value.entryIndex)) return false;
  switch (value.kind) {
    case 'patch':
      return isSpan;
    case 'lines':
      // Both ends are inclusive, so a single line with equal numbers is valid.
      return isSide(value.side) && isCount(value.startLine, 1) && isCount(value.endLine, value.startLine);
    case 'text':
      return isSideRange(value);
    case 'ranges': {
      // The joined sides must read `old,new`, which demands exactly one range per side in that
      // order.
      const { ranges } = value;
      return (
        Array.isArray(ranges) &&
        ranges.every(isSideRange) &&
        ranges.map(({ side }) => side).join() === 'old,new'
      );
    }
    default:
      return false;
  }
}

export function isSideRange(value: unknown): value is SideRange {
  if (!isPlainObject(value) || !isSide(value.side)) return false;
  const { start, end } = value;
  // Columns count only when the lines are equal: 3:8 to 5:2 gives 2 and passes, while 4:6 to 4:6
  // gives 0 and fails.
  return isPoint(start) && isPoint(end) && (end.line - start.line || end.column - start.column) > 0;
}

/**
 * `isSafeInteger` doesn't convert, so a numeric string such as "3" is refused, as are NaN and
 * fractions.
 */
const isCount = (value: unknown, min = 0): value is number =>
  Number.isSafeInteger(value) && Number(value) >= min;

export const isSide = (value: unknown): value is DiffSide => value === 'old' || value === 'new';

const isPoint = (value: unknown): value is LinePoint =>
  isPlainObject(value) && isCount(value.line, 1) && isCount(value.column);
