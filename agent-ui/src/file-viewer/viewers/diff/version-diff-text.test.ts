import { expect, test } from 'vitest';
import {
  asDeletedFileLines,
  buildVersionDiffText,
  markdownAsAddedDiff,
  plainHeadingText,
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

test('a file as added', () => {
  expect(markdownAsAddedDiff('# a\r\nb\n', 'x.md')).toBe(
    '--- /dev/null\n+++ x.md\n@@ -0,0 +1,2 @@\n+# a\n+b\n',
  );
  expect(markdownAsAddedDiff('')).toBe('');
});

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
