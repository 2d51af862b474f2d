/*
 * Checks the diff text written from comparison lines: hunk positions, file headers, and the
 * readable form that drops markdown marks. Most cases compare the complete output, so a change in
 * header format or line endings shows up here as well.
 */
import { expect, test } from 'vitest';
import { plainHeadingText } from './plain-diff-lines';
import {
  asDeletedFileLines,
  buildVersionDiffText,
  markdownAsAddedDiff,
  stripCommitIds,
  type VersionDiffLine,
} from './version-diff-text';

test('a jump in the positions opens a hunk, and an empty range names the line before', () => {
  const lines: VersionDiffLine[] = [
    { kind: 'removed', content: 'a', oldPosition: 3, newPosition: 2 },
    { kind: 'context', content: 'b', oldLineNumber: 9, newLineNumber: 7 },
  ];
  expect(buildVersionDiffText(lines, 'source')).toBe(
    '--- version.md\n+++ version.md\n@@ -3,1 +1,0 @@\n-a\n@@ -9,1 +7,1 @@\n b\n',
  );
});

// The final line break doesn't count as a third line, and CRLF is split like LF.
test('a file as added', () => {
  expect(markdownAsAddedDiff('# a\r\nb\n', 'x.md')).toBe(
    '--- /dev/null\n+++ x.md\n@@ -0,0 +1,2 @@\n+# a\n+b\n',
  );
  expect(markdownAsAddedDiff('')).toBe('');
});

// The commit id in the second header is followed by another character instead of a tab or the end,
// so it stays. Both lines must keep sharing one header pair, since a separate equal pair would
// start a new file section.
test('rewritten lines stay in one file section', () => {
  const path = `x.md@${'a'.repeat(40)}`;
  const line: VersionDiffLine = {
    kind: 'removed',
    content: 'a',
    filePath: path,
    fileHeaders: [`--- ${path}\t1`, `+++ ${path}0`],
  };
  const stripped = stripCommitIds([line, line]);
  expect(buildVersionDiffText(stripped, 'source')).toBe(
    `--- x.md\t1\n+++ ${path}0\n@@ -1,2 +0,0 @@\n-a\n-a\n`,
  );
  expect(buildVersionDiffText(asDeletedFileLines(stripped), 'source')).toBe(
    '--- x.md\n+++ /dev/null\n@@ -1,2 +0,0 @@\n-a\n-a\n',
  );
});

test.each([
  ['## **Bold**', '**Bold**'],
  ['- **a** and `b`', 'a and b'],
  ['#tag', '#tag'],
])('the plain text of %s', (line, expected) => expect(plainHeadingText(line)).toBe(expected));

// Marks stay where they are the change itself, as in the heading that moves a level: without them
// both sides would read "Fees". Code keeps its marks too.
test.each([
  ['a heading that moves down a level', ['-# Fees', '+## Fees'], ['-# Fees', '+## Fees']],
  ['a change of the words', ['-# Fees', '+# New **fees**'], ['-Fees', '+New **fees**']],
  ['a bold word among others', ['-a', '-**b**', '+b', '+c'], ['-a', '-**b**', '+b', '+c']],
  [
    'a commented-out command',
    [' **a**', ' ```sh', '+# rm -rf build', ' ```', ' **b**'],
    [' a', ' ```sh', '+# rm -rf build', ' ```', ' b'],
  ],
  [
    'indented code, and an indented list',
    ['+    a**b**c', '+', '+- **d**', '+    - `e`', '+', '+    `f`'],
    ['+    a**b**c', '+', '+d', '+    - e', '+', '+    f'],
  ],
])('the readable comparison of %s', (_, written, shown) => {
  const kinds = { '+': 'added', '-': 'removed', ' ': 'context' } as const;
  const lines = written.map((line) => ({
    kind: kinds[line.charAt(0) as keyof typeof kinds],
    content: line.slice(1),
  }));
  // Cuts off the two file headers, the hunk header and the empty string after the last line break.
  expect(buildVersionDiffText(lines, 'preview').split('\n').slice(3, -1)).toEqual(shown);
});

test('a piece from the middle of a file keeps its marks when it may be code', () => {
  const lines = ['# rm -rf build', '```', '**b**'].map((content, index): VersionDiffLine => {
    return { kind: 'context', content, oldLineNumber: 40 + index, newLineNumber: 40 + index };
  });
  expect(buildVersionDiffText(lines, 'preview')).toContain(' # rm -rf build\n ```\n **b**\n');
});
