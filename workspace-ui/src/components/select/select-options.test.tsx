/*
 * Tests the select's helpers without rendering a list: searching in nested options, the number of
 * tags that fit, and type-ahead. The options are plain React elements, which the helpers inspect
 * directly.
 */
import { expect, test } from 'vitest';
import { SelectOption } from './select-option';
import { collectSelectOptions, filterSelectOptions } from './select-options';
import { createTypeAhead } from './type-ahead';
import { visibleTagCount } from './visible-tags';

const options = (
  <>
    <div>
      <b>Places</b>
      <SelectOption value="1" label="Cabin">
        <i>Cab</i>in <small>small</small>
      </SelectOption>
      <SelectOption value="2">House</SelectOption>
    </div>
    <div>
      <b>Boats</b>
      <SelectOption value="3" disabled>
        Canoe
      </SelectOption>
    </div>
  </>
);

// " Ab " is trimmed and lowercased and matches "Cabin". "small" finds nothing, since option 1 has
// a `label` and its children are then not searched. "noe" finds Canoe although it is disabled.
test.each([
  ['', ['1', '2', '3']],
  [' Ab ', ['1']],
  ['small', []],
  ['noe', ['3']],
])('searching for %j leaves %j', (search, expected) => {
  const left = collectSelectOptions(filterSelectOptions(options, search));
  expect(left.map(({ value }) => value)).toEqual(expected);
});

test.each([
  [10, 300, 3],
  [2, 300, 2],
  [10, 400, 5],
  [10, 30, 0],
])('of five tags, at most %i in %i px, %i are shown', (limit, width, expected) => {
  // Five tags need 5 × 64 + 4 × 4 = 336 px. At 400 px, 392 remain and all five fit; at 300 px, 292
  // remain and some must go.
  expect(visibleTagCount(5, limit, { width: width - 8, tagWidth: 64, gap: 4, fontSize: 12 })).toBe(expected);
});

test('the same letter steps through the options, other letters make a word', () => {
  let now = 0;
  const find = createTypeAhead(() => now);
  const names = ['apple', 'Banana', 'berry', 'Bob'];
  const type = (letters: string, from = -1) =>
    [...letters].reduce((at, letter) => find(letter, names, at), from);
  // Repeated, "b" steps through 1, 2 and 3, then wraps to 1.
  expect(type('bbbb')).toBe(1);
  now += 500;
  // After a pause of 500 a new word starts: "b" finds Banana at 1, then "bo" finds Bob at 3.
  expect(type('bo')).toBe(3);
  now += 500;
  expect(type('x', 2)).toBe(-1);
});
