import { expect, test } from 'vitest';
import { isValidName } from './compile-name';

test.each([
  ['a', true],
  ['weekly report-2', true],
  ['知识_2', true],
  ['〇', true],
  ['a-', true],
  ['', false],
  [' a', false],
  ['-a', false],
  ['a ', false],
  ['a/b', false],
  ['a\n', false],
  ['x'.repeat(64), true],
  ['x'.repeat(65), false],
  ['𠮷'.repeat(32), true],
  [`${'x'.repeat(32)}知`, false],
])('%j as a name: %s', (name, valid) => expect(isValidName(name)).toBe(valid));
