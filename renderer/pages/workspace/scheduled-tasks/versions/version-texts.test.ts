/*
 * Checks the text handling behind the version views: parsing a unified diff, writing it back, and
 * resolving image addresses in Markdown. The table of diffs runs parsing, commit id removal and
 * rebuilding in one chain, so a failing case can stem from any of the three.
 */
import { buildVersionDiffText, stripCommitIds } from '@agent-ui/file-viewer/viewers/diff/version-diff-text';
import { expect, test } from 'vitest';
import { parseUnifiedDiffLines } from './parse-unified-diff-lines';
import { resolveMarkdownImageUri } from './resolve-markdown-image-uri';

/**
 * The headers expected when the diff sent names no file.
 */
const UNNAMED = ['--- version.md', '+++ version.md'];
const NO_NEWLINE = '\\ No newline at end of file';
/**
 * Forty hexadecimal digits, the length of a full SHA-1 commit id in Git.
 */
const COMMIT = 'a'.repeat(40);

test.each([
  ['a text without hunks', ['hello'], [...UNNAMED, '@@ -1,1 +1,1 @@', ' hello']],
  ['an empty old range', ['@@ -0,0 +1,2 @@', '+a', '+b'], [...UNNAMED, '@@ -0,0 +1,2 @@', '+a', '+b']],
  [
    'adjacent hunks and a gap',
    ['@@ -1,2 +1,2 @@', ' a', '-b', '+c', '@@ -3 +3 @@', ' d', '@@ -9 +9 @@', ' e'],
    [...UNNAMED, '@@ -1,3 +1,3 @@', ' a', '-b', '+c', ' d', '@@ -9,1 +9,1 @@', ' e'],
  ],
  [
    'git headers and commit ids',
    [
      'diff --git a/x b/x',
      'index 1..2',
      `--- a/x@${COMMIT}`,
      `+++ b/x@${COMMIT}\tnow`,
      '@@ -1 +1 @@',
      '-a',
      '+b',
    ],
    ['--- a/x', '+++ b/x\tnow', '@@ -1,1 +1,1 @@', '-a', '+b'],
  ],
  [
    'dashes that are content while the hunk expects lines, and a header after it',
    ['@@ -1 +1 @@', '--- old', '+++ new', '--- a/y', '+++ b/y', '@@ -5 +5 @@', ' z'],
    [...UNNAMED, '@@ -1,1 +1,1 @@', '--- old', '+++ new', '--- a/y', '+++ b/y', '@@ -5,1 +5,1 @@', ' z'],
  ],
  [
    'no-newline markers',
    ['@@ -1 +1 @@', NO_NEWLINE, '-a', NO_NEWLINE, '+a'],
    [...UNNAMED, '@@ -1,1 +1,1 @@', '-a', NO_NEWLINE, '+a'],
  ],
])('a diff with %s is parsed and written back', (_, sent, shown) => {
  // Lines are sent with CRLF and expected back with LF, so each case also checks that no carriage
  // return survives.
  const lines = stripCommitIds(parseUnifiedDiffLines(`${sent.join('\r\n')}\r\n`));
  expect(buildVersionDiffText(lines, 'markdown')).toBe(`${shown.join('\n')}\n`);
});

test('a deleted file is named by its old header', () => {
  // The new side is /dev/null, so the path has to come from the old header, less its "a/" prefix.
  const [line] = parseUnifiedDiffLines('--- a/wiki/a.md\n+++ /dev/null\n@@ -1 +0,0 @@\n-gone\n');
  expect(line).toMatchObject({ filePath: 'wiki/a.md', kind: 'removed', oldLineNumber: 1 });
});

// Relative paths start from the folder of wiki/a/b.md, so "../img" leads to wiki/img, while a
// leading slash starts at resources. Other schemes, protocol-relative addresses and bare fragments
// give undefined.
test.each([
  ['../img/a.png', 'halvet://resources/wiki/img/a.png'],
  [' %E5%9B%BE.png?v=2 ', 'halvet://resources/wiki/a/图.png'],
  ['/shared/a.png', 'halvet://resources/shared/a.png'],
  ['HALVET://user//a.png#top', 'halvet://user/a.png'],
  ['https://example.org/a.png', undefined],
  ['//example.org/a.png', undefined],
  ['data:image/png;base64,AA', undefined],
  ['#top', undefined],
])('the image "%s" resolves to %s', (destination, uri) =>
  expect(resolveMarkdownImageUri(destination, 'halvet://resources/wiki/a/b.md')).toBe(uri),
);
