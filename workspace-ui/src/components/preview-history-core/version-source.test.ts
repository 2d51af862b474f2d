/*
 * Checks the text and metadata built for a version, decoding the bytes back into a string. Cases
 * with changes compare diff text; the last one covers the plain markdown fallback.
 */
import { expect, test } from 'vitest';
import { type FileVersion, versionSource } from './version-source';

function textOf(version: Partial<FileVersion>): string {
  const source = versionSource({ content: '', view: 'source', ...version });
  return source.kind === 'bytes' ? new TextDecoder().decode(source.bytes) : '';
}

test('lines lose any terminator, and only a line without one gets the marker', () => {
  // Only `e` equals its own text after stripping, so it alone gets the marker.
  const changes = ['a\r\n', 'b\r', 'c\u2028', 'd\f', 'e'].map((text) => ({ kind: 'added' as const, text }));
  expect(textOf({ changes, addedFile: true, path: 'x.md' })).toBe(
    '--- /dev/null\n+++ x.md\n@@ -0,0 +1,5 @@\n+a\n+b\n+c\n+d\n+e\n\\ No newline at end of file\n',
  );
});

test.each([
  ['preview', ' Title\n'],
  ['source', ' # Title\n'],
] as const)('a heading in the %s view', (view, ending) => {
  // Splitting after the hunk header leaves only the body. Its leading space marks a context line;
  // the preview also drops the `# `.
  expect(textOf({ view, changes: [{ kind: 'same', text: '# Title\n' }] }).split('@@\n')[1]).toBe(ending);
});

test('a version without changes is shown as its own markdown', () => {
  const source = versionSource({ content: 'a', view: 'preview', path: 'halvet://resources/x.md' });
  expect(source).toMatchObject({ name: 'x.md', fileType: 'markdown' });
});
