/*
 * Runs one small patch with two hunks through the row, page, search and anchor code. The document
 * is parsed once and shared by the tests, which only read it. Expected offsets are looked up in
 * the raw text instead of being written as numbers, so they follow the sample when it changes.
 */
import { expect, test } from 'vitest';
import { resolveDiffAnchor } from '../selection/resolve-diff-anchor';
import { parseLines, TWO_HUNKS } from '../testing/test-patches';
import { entryPageAt } from './diff-pages';
import { type ColumnSide, columnRows } from './diff-rows';
import { searchDiff } from './search-diff';

const diff = await parseLines(...TWO_HUNKS);
const entry = diff.entries[0]!;
/**
 * Finds the first occurrence only, and gives -1 for a missing text, so pick texts whose first
 * occurrence is the one meant.
 */
const at = (text: string) => diff.rawText.indexOf(text);

test('the split columns stay level', () => {
  const column = (side: ColumnSide) =>
    columnRows(entry, entry.hunks, new Set(), side).map((row) =>
      row.kind === 'line' ? row.line.text : row.kind,
    );
  // Two deletions face three insertions, so the old column needs one filler to stay level.
  expect(column('old')).toEqual([
    'hunk',
    'keep',
    'old one',
    'old two',
    'filler',
    'gap',
    'hunk',
    'last',
    'eof',
  ]);
  expect(column('new')).toEqual([
    'hunk',
    'keep',
    'new one',
    'new two',
    'new a.b',
    'gap',
    'hunk',
    'last',
    'filler',
  ]);
});

// The first hunk counts 6 lines + 2 = 8 rows and fills the page of 8, which leaves the second hunk
// for page 1.
test('hunks are paged whole, and one that exceeds a page is shown as paged source', () => {
  expect(entryPageAt(diff, entry, at('last'), 8)).toEqual({
    hunks: { items: [entry.hunks[1]], index: 1, starts: [at('@@ -1'), at('@@ -9')] },
    hasOversizedHunk: false,
  });
  // Now 8 rows exceed 5. The hunk's header and 6 lines become source pages of 5 and 2, and `a.b`
  // lies on the second.
  const { source, hasOversizedHunk } = entryPageAt(diff, entry, at('a.b'), 5);
  expect(hasOversizedHunk).toBe(true);
  expect(source?.items.map(({ text }) => text)).toEqual(['+new two', '+new a.b']);
});

test('the search is literal, and partial when a file is binary', async () => {
  // `A.` finds `a.`, so case is ignored while the dot stands for itself.
  expect(searchDiff(diff, 'A.')).toEqual({
    matches: [{ start: at('a.b'), end: at('a.b') + 2 }],
    partial: false,
  });
  const withBinary = await parseLines(...TWO_HUNKS, 'diff --git a/x b/x', 'GIT binary patch');
  expect(searchDiff(withBinary, 'keep').partial).toBe(true);
});

/**
 * Column 7 is the end of `new one` and `old two`, but lies beyond `keep`, which has 4 characters.
 */
const range = (side: string, line: number, column: number) => ({
  side,
  start: { line, column },
  end: { line, column: 7 },
});

// The anchor is spread last, so a row can replace a default such as the revision. An expected
// `undefined` means that the anchor must not resolve.
test.each([
  ['lines', { kind: 'lines', side: 'old', startLine: 1, endLine: 2 }, 'keep\nold one'],
  ['text', { kind: 'text', ...range('new', 2, 4) }, 'one'],
  ['both columns', { kind: 'ranges', ranges: [range('old', 3, 4), range('new', 2, 0)] }, 'two\nnew one'],
  ['deleted and inserted lines', { kind: 'patch', start: at('two'), end: at('new one') + 3 }, 'two\nnew'],
  ['source', { kind: 'source', start: 0, end: 3 }, '---'],
  ['lines across a gap', { kind: 'lines', side: 'old', startLine: 3, endLine: 9 }, undefined],
  ['a column beyond the line', { kind: 'text', ...range('old', 1, 0) }, undefined],
  ['another revision', { kind: 'source', start: 0, end: 3, revision: 'other' }, undefined],
])('an anchor of %s', (_, anchor, text) => {
  expect(
    resolveDiffAnchor(diff, { revision: diff.revision, partIndex: 0, entryIndex: 0, ...anchor })?.text,
  ).toBe(text);
});
