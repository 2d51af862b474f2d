/*
 * Checks that an edited text, whose only line end is LF, gets back the line ends and the byte
 * order mark of the stored text.
 */
import { expect, test } from 'vitest';
import { asStored } from './stored-text';

// Rows whose stored text has a single kind of line end, or none, take the shortcut without a
// comparison.
test.each([
  ['CR LF throughout', 'a\r\nb\r\n', 'a\nc\nb', 'a\r\nc\r\nb'],
  ['lone CRs', 'a\rb\r', 'a\nb\nc\n', 'a\rb\rc\r'],
  ['one other end, in an untouched line', 'a\nb\r\nc\n', 'x\na\nb\nc', 'x\na\nb\r\nc'],
  ['one other end, in the changed line', 'a\nb\r\nc\n', 'a\nB\nc\n', 'a\nB\r\nc\n'],
  ['one other end, after a removed line', 'a\nb\nc\r\nd\n', 'a\nc\nd\n', 'a\nc\r\nd\n'],
  ['a line that follows the one with the other end', 'a\nb\r\nc\n', 'a\nb\nnew\nc\n', 'a\nb\r\nnew\r\nc\n'],
  ['a last line without an end', 'a\r\nb\nc', 'a\nb\nc\nd', 'a\r\nb\nc\nd'],
  ['a byte order mark', '\uFEFFa\r\n', 'xa\n', '\uFEFFxa\r\n'],
  ['nothing', '', 'a\nb', 'a\nb'],
])('a text with %s', async (_, stored, edited, expected) => {
  expect(await asStored(stored, edited)).toBe(expected);
});
