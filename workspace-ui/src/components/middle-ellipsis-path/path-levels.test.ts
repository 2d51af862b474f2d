/*
 * Checks the arithmetic of collapsing, the split around the ellipsis and the parsing of paths,
 * without rendering anything. The widths are fixed numbers, so each limit can be worked out by
 * hand.
 */
import { expect, test } from 'vitest';
import { parseHalvetPath } from './parse-halvet-path';
import { collapsedLevelCount, splitLevels } from './path-levels';

const widths = { protocol: 50, levels: [30, 40, 50, 20], ellipsis: 10 };

// The whole path takes 190 px, and 189 passes thanks to the 1 px tolerance. At 188 the ellipsis
// adds 10 and `b` frees 40, giving 160. Dropping `c` gives 110, still too wide for 108, so `a` and
// the protocol go as well.
test.each<[number, boolean, string]>([
  [190, false, 'a/b/c/d'],
  [189, false, 'a/b/c/d'],
  [188, false, 'a/…/c/d'],
  [110, false, 'a/…/d'],
  [108, false, '…/d'],
  [110, true, 'a/…/d'],
  [80, true, '…/d'],
])('in %i px, from the end %s, the path is %s', (available, fromEnd, expected) => {
  const collapsed = collapsedLevelCount(widths, available, fromEnd);
  const [front, tail] = splitLevels(['a', 'b', 'c', 'd'], collapsed, fromEnd);
  expect(collapsed ? [...front, '…', ...tail].join('/') : 'a/b/c/d').toBe(expected);
});

test('a path of one level never collapses', () => {
  for (const fromEnd of [true, false])
    expect(collapsedLevelCount({ protocol: 0, levels: [500], ellipsis: 10 }, 20, fromEnd)).toBe(0);
});

test.each([
  [' halvet://resources/docs/ ', 'halvet://', ['resources', 'docs'], true],
  ['halvet://', 'halvet://', [], false],
  ['/', '', [], false],
  ['a//b', '', ['a', 'b'], false],
  ['HALVET://a', '', ['HALVET:', 'a'], false],
])('%j consists of %j and %j', (value, protocol, segments, hasTrailingSlash) => {
  expect(parseHalvetPath(value)).toEqual({ text: value.trim(), protocol, segments, hasTrailingSlash });
});
