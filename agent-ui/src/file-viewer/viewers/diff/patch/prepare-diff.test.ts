/*
 * Tests the path from patch text to entries, line positions, mail titles and intraline edits,
 * along with the display form of a line and the sniffing of patches. Most tests pass lines to
 * `parseLines` and look at the resulting document, so they cover splitting and building together.
 * The tables hold one small patch or file head per case.
 */
import { expect, test } from 'vitest';
import { isPatchText } from '../is-patch-text';
import { FILE_HEADERS, parseLines, TWO_HUNKS } from '../testing/test-patches';
import { entryLines } from './diff-document';
import { DIFF_LIMITS } from './diff-limits';
import { findIntralineEdits } from './intraline-edits';
import { displayLineText } from './source-lines';

const GIT = 'diff --git a/x b/x';
const CHANGE = ['@@ -1 +1 @@', '-a', '+b'];
const MAIL_START = `From ${'a'.repeat(40)} Mon Sep 17 00:00:00 2001`;
const INVALID = { kind: 'source-only', diagnostic: 'invalid' };

// `toMatchObject` compares only the fields named here, but the array must have exactly one entry.
// A case thus also fails if its text is split into more files. In the case of the removed line,
// `--- a` and `+++ b` stand for the contents `-- a` and `++ b`, as the hunk still expects one line
// on each side.
test.each([
  [
    'a plain diff keeps its prefixes',
    ['--- a/x', '+++ b/x', ...CHANGE],
    { kind: 'text', oldPath: 'a/x', additions: 1 },
  ],
  [
    'a git diff with CR LF',
    [GIT, '--- a/x', '+++ b/x', ...CHANGE].map((line) => `${line}\r`),
    { kind: 'text', newPath: 'x' },
  ],
  [
    'a removed line that looks like a header',
    [...FILE_HEADERS, '@@ -1 +1 @@', '--- a', '+++ b'],
    { deletions: 1 },
  ],
  [
    'a rename',
    ['diff --git a/x b/y', 'rename from x', 'rename to y'],
    { kind: 'metadata', status: 'renamed', oldPath: 'x', newPath: 'y' },
  ],
  ['a new mode', [GIT, 'old mode 100644', 'new mode 100755'], { kind: 'metadata', status: 'mode' }],
  ['a new empty file', [GIT, 'new file mode 100644'], { status: 'added', oldPath: undefined }],
  [
    'a binary file',
    [GIT, 'Binary files a/x and b/x differ'],
    { kind: 'binary', diagnostic: 'binary', newPath: 'x' },
  ],
  ['a merge', ['diff --cc x', '@@@ -1 -1 +1 @@@'], { kind: 'combined', newPath: 'x' }],
  ['an encoded mail', [MAIL_START, 'Content-Transfer-Encoding: base64', '', GIT], { diagnostic: 'mail' }],
  ['prose', ['Hello'], { kind: 'source-only', diagnostic: 'unsupported' }],
  ['a hunk that is cut off', [...FILE_HEADERS, '@@ -1,3 +1,3 @@', ' a'], INVALID],
  ['overlapping hunks', [...FILE_HEADERS, ...CHANGE, ...CHANGE], INVALID],
  ['a marker without a line', [...FILE_HEADERS, '@@ -1 +1 @@', '\\ No newline', '-a', '+b'], INVALID],
])('%s', async (_, lines, expected) =>
  expect((await parseLines(...lines)).entries).toMatchObject([expected]),
);

test('lines know their numbers and their place in the text', async () => {
  const { entries, rawText } = await parseLines(...TWO_HUNKS);
  const lines = entryLines(entries[0]!);
  expect(lines.map(({ oldLine, newLine }) => [oldLine, newLine].join()).join(' ')).toBe(
    '1,1 2, 3, ,2 ,3 ,4 9, ,10',
  );
  // The span must skip the operation character, as `text` does.
  for (const { text, patchSpan } of lines) expect(rawText.slice(patchSpan.start, patchSpan.end)).toBe(text);
});

test('a series has one part for each mail, and ends each at its signature', async () => {
  const mail = (subject: string) => [
    MAIL_START,
    `Subject: ${subject}`,
    '',
    ...FILE_HEADERS,
    ...CHANGE,
    '-- ',
    '2.4',
  ];
  // The first subject is folded over two lines, and the second has one word in each of the two
  // encodings.
  const { parts, entries } = await parseLines(
    ...mail('[PATCH] one\n two'),
    ...mail('=?UTF-8?B?5Lit5paH?= =?utf-8?q?a_=C3=A9?='),
  );
  expect(parts.map(({ title }) => title)).toEqual(['[PATCH] one two', '中文 a é']);
  // The signature `-- ` comes when the hunk's counts are used up, so it isn't taken for a second
  // removed line.
  expect(entries.map(({ kind, deletions }) => [kind, deletions])).toEqual([
    ['text', 1],
    ['text', 1],
  ]);
});

// The limit itself is still allowed, hence one unit more.
test('a line over the limit makes the patch a download', () =>
  expect(parseLines('x'.repeat(DIFF_LIMITS.displayLineUnits + 1))).rejects.toMatchObject({
    downloadReason: 'oversized',
  }));

test('changes within a line are marked by word, and by character in similar words', async () => {
  const { entries } = await parseLines(
    ...FILE_HEADERS,
    '@@ -1 +1 @@',
    '-const limit1 = function',
    '+const limit2 = interface',
  );
  const lines = entryLines(entries[0]!);
  const { edits } = findIntralineEdits(lines, 'word');
  // `limit1` and `limit2` share 5 of the 7 units in their character diff, at least half, so only
  // the digit is marked. `function` and `interface` share 2 of 15 and stay marked as whole words.
  const marked = lines.map(({ id, text }) => edits.get(id)?.map(({ start, end }) => text.slice(start, end)));
  expect(marked).toEqual([
    ['1', 'function'],
    ['2', 'interface'],
  ]);
  expect(findIntralineEdits(lines, false).edits.size).toBe(0);
});

test('the display form hides nothing and keeps every position', () => {
  // Each replaced character gives exactly one UTF-16 unit: the direction mark, the escape
  // character and the final carriage return. The tab stays.
  expect(displayLineText('a\u202eb\x1b\tc\r')).toBe('a\ufffdb␛\tc ');
});

// The heads may be cut off anywhere, even inside a hunk header. The last two differ only in the
// subject: a mail start line alone doesn't make a patch.
test.each([
  [Buffer.from(`${GIT}\n`), true],
  [Buffer.from('\ufeff--- a\r\n+++ b\r\n@@ -1', 'utf16le'), true],
  [Buffer.from('--- a\n+++ b\n\n@@ -1'), false],
  [Buffer.from(`${MAIL_START}\nSubject: [PATCH 1/2] x`), true],
  [Buffer.from(`${MAIL_START}\nSubject: Hello`), false],
])('sniffing, case %#', (head, expected) => expect(isPatchText(head)).toBe(expected));
