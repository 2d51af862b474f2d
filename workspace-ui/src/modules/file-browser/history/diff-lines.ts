/*
 * Turns two texts into one list of kept, removed and added lines. Common lines at both ends are
 * split off first, and just the middle goes through a longest common subsequence table, whose size
 * grows with the product of the two line counts.
 */
import { splitLines } from '@ui-base/text/split-lines';
import type { VersionChange } from '@workspace-ui/components/preview-history-core/version-source';

// Four megabytes. A larger difference is shown as one block of removals and one of additions.
const MAX_TABLE_CELLS = 1_000_000;

/** Compares two texts line by line. Where the order is open, removals come before additions. */
export function diffLines(olderText: string, newerText: string): VersionChange[] {
  const older = splitLines(olderText);
  const newer = splitLines(newerText);
  const shorter = Math.min(older.length, newer.length);
  let prefix = 0;
  while (prefix < shorter && older[prefix] === newer[prefix]) prefix++;
  let suffix = 0;
  // The bound keeps the suffix off lines that the prefix has taken: for `a` against `a`, `a`, the
  // prefix is 1 and the suffix stays 0.
  while (prefix + suffix < shorter && older.at(-1 - suffix) === newer.at(-1 - suffix)) suffix++;
  return [
    ...marked('same', older.slice(0, prefix)),
    ...diffMiddle(older.slice(prefix, older.length - suffix), newer.slice(prefix, newer.length - suffix)),
    ...marked('same', older.slice(older.length - suffix)),
  ];
}

const marked = (kind: VersionChange['kind'], lines: string[]): VersionChange[] =>
  lines.map((text) => ({ kind, text }));

function diffMiddle(older: string[], newer: string[]): VersionChange[] {
  const lines: VersionChange[] = [];
  let row = 0;
  let column = 0;
  if ((older.length + 1) * (newer.length + 1) <= MAX_TABLE_CELLS) {
    const commonFrom = commonSubsequenceLengths(older, newer);
    // On a tie the older line goes first. For `a`, `b` against `b`, `a` both lookups give 1, so
    // `a` is removed, `b` kept and `a` added.
    while (row < older.length && column < newer.length) {
      if (older[row] === newer[column]) {
        lines.push({ kind: 'same', text: older[row++]! });
        column++;
      } else if (commonFrom(row + 1, column) >= commonFrom(row, column + 1)) {
        lines.push({ kind: 'removed', text: older[row++]! });
      } else {
        lines.push({ kind: 'added', text: newer[column++]! });
      }
    }
  }
  // Adds what is left of either side. Above the limit that is the whole middle, as both positions
  // are still 0.
  return [...lines, ...marked('removed', older.slice(row)), ...marked('added', newer.slice(column))];
}

/** Returns a lookup of the length of the longest common subsequence of `older[row…]` and `newer[column…]`. */
function commonSubsequenceLengths(older: string[], newer: string[]) {
  const width = newer.length + 1;
  // The extra row and column stay 0 and stand for an empty rest, so lookups one past the end need
  // no check.
  const table = new Uint32Array((older.length + 1) * width);
  const at = (row: number, column: number) => table[row * width + column]!;
  // Runs backwards because a cell depends on those below and to the right.
  for (let row = older.length - 1; row >= 0; row--) {
    for (let column = newer.length - 1; column >= 0; column--) {
      table[row * width + column] =
        older[row] === newer[column]
          ? at(row + 1, column + 1) + 1
          : Math.max(at(row + 1, column), at(row, column + 1));
    }
  }
  return at;
}
