/*
 * Checks the line comparison by writing each result as one string of marks and lines.
 */
import { expect, test } from 'vitest';
import { diffLines } from './diff-lines';

const MARKS = { same: ' ', added: '+', removed: '-' };
/**
 * Trimming hides the line break, so `b` and `b\n` look alike but still count as different lines.
 */
const show = (older: string, newer: string) =>
  diffLines(older, newer)
    .map(({ kind, text }) => MARKS[kind] + text.trim())
    .join('');

test.each([
  ['a changed line', 'a\nb\nc\n', 'a\nx\nc\n', ' a-b+x c'],
  ['two swapped lines', 'a\nb\n', 'b\na\n', '-a b+a'],
  ['a repeated line', 'a\n', 'a\na\n', ' a+a'],
  ['a missing final line break', 'a\nb', 'a\nb\n', ' a-b+b'],
  ['a first version', '', 'a\nb\n', '+a+b'],
])('%s', (_, older, newer, expected) => expect(show(older, newer)).toBe(expected));

test('a difference too large for the table is one block of removals and one of additions', () => {
  // Both sides have 1002 lines and differ at either end, so 1003 × 1003 = 1,006,009 cells exceed
  // the limit.
  const middle = 'm\n'.repeat(1000);
  expect(show(`a\n${middle}b\n`, `x\n${middle}y\n`)).toMatch(/^(-\w){1002}(\+\w){1002}$/);
});
