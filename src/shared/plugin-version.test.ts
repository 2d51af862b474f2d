import { expect, test } from 'vitest';
import { compareSemver, parseSemver } from './plugin-version';

test.each([
  ['v01.2.3-RC.01+b7', '1.2.3-RC.01'],
  [' 2.0.0 ', '2.0.0'],
  ['1.0.0-a..b', null],
  ['1.0', null],
  ['9007199254740992.0.0', null],
  ['', null],
])('%s reads as %s', (text, normalized) => {
  expect(parseSemver(text)?.normalized ?? null).toBe(normalized);
});

test.each([
  ['1.2.10', '1.2.9', 1],
  ['1.0.0', '1.0.0-rc.1', 1],
  ['1.0.0-rc.2', '1.0.0-rc.10', -1],
  ['1.0.0-1', '1.0.0-alpha', -1],
  ['1.0.0-RC', '1.0.0-alpha', -1],
  ['1.0.0-rc', '1.0.0-rc.1', -1],
  ['1.0.0+a', '1.0.0+b', 0],
  ['1.0.0', 'latest', null],
])('%s against %s: %s', (a, b, expected) => {
  expect(compareSemver(a, b)).toBe(expected);
});
