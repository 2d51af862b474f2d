/*
 * Checks the JSON viewer's logic without rendering: building rows, folding, searching, selection
 * payloads and string offsets. Most inputs are small enough to count rows by hand; the large ones
 * test the row limit and deep nesting.
 */
import { expect, test } from 'vitest';
import { NO_FOLDS, toggleFold, visibleRows } from './json-folding';
import { findJsonHits, rowsOf, splitJsonLines } from './json-records';
import { buildJsonRows, MAX_ROWS } from './json-rows';
import { jsonSelectionPayload } from './json-selection';
import { decodedOffset, truncateStringSource } from './json-strings';

/**
 * An array of `count` zeros takes `count + 2` rows, one for each bracket.
 */
const zeros = (count: number) => JSON.stringify(Array(count).fill(0));

test('rows keep keys, numbers and commas as they are written', () => {
  const rows = buildJsonRows('{"a\\u0062": [1.50, "x"],\n "n": 12345678901234567890}');
  expect(rows.map((row) => [row.role, row.key, row.valuePreview, row.hasComma, row.line])).toEqual([
    ['open', undefined, undefined, false, 1],
    ['open', 'ab', undefined, false, 1],
    ['scalar', 0, '1.50', true, 1],
    ['scalar', 1, '"x"', false, 1],
    ['close', undefined, undefined, true, 1],
    ['scalar', 'n', '12345678901234567890', false, 2],
    ['close', undefined, undefined, false, 2],
  ]);
});

test('a document of exactly the row limit is complete', () => {
  expect(buildJsonRows(zeros(MAX_ROWS - 2)).at(-1)?.role).toBe('close');
});

test('containers that the row limit cuts off still fold, and count all their items', () => {
  // The two opening rows and 99,997 zeros fill the limit, and the error row comes on top. Scanning
  // goes on after that, so the list still counts 150,000 items and the object 2.
  const rows = buildJsonRows(`{"list":${zeros(150_000)},"after":1}`);
  expect(rows).toHaveLength(MAX_ROWS + 1);
  expect(rows.at(-1)?.kind).toBe('error');
  expect(visibleRows(rows, NO_FOLDS, 1).map((row) => row.childCount)).toEqual([2, 150_000]);
});

test('deep nesting and a line that ends too early still give rows that fold', () => {
  const rows = buildJsonRows('['.repeat(50_000));
  // Depths 0 to 3 are open and the row at depth 4 is folded, which makes five. No bracket is ever
  // closed, so the fold relies on the end that is set when the text runs out.
  expect(visibleRows(rows, NO_FOLDS, 4)).toHaveLength(5);
});

test('a container reopens with its inner containers folded', () => {
  const rows = buildJsonRows('{"a":{"b":1}}');
  const folded = toggleFold(rows, rows[0]!, NO_FOLDS, Infinity);
  const reopened = toggleFold(rows, rows[0]!, folded, Infinity);
  // Row 1 is the inner object, still folded, so its rows 2 and 3 are skipped and the outer closing
  // row 4 follows.
  expect(visibleRows(rows, reopened, Infinity).map((row) => row.id)).toEqual([0, 1, 4]);
});

test('JSON Lines skip blank lines, keep their line numbers, and are parsed only when needed', () => {
  const records = splitJsonLines('{"a":1}\n\n{"b c":["Rook\\nIsland"]}\n');
  expect(findJsonHits(records, 'rook')).toEqual([{ recordIndex: 1, nodeId: 2 }]);
  // The search rules this line out by its raw text and never builds its rows.
  expect(records[0]?.rows).toBeUndefined();
  const entry = rowsOf(records[1]!)[2]!;
  expect(entry.line).toBe(3);
  // The range counts decoded characters: the line break is one, at offset 4, so `Island` spans 5
  // to 11.
  expect(jsonSelectionPayload(records[1]!, 1, entry, 'value', { start: 5, end: 11 })).toMatchObject({
    path: '[1]["b c"][0]',
    fragment: 'Island',
  });
});

test.each([
  ['ab\\ncd', 3, 'ab'],
  ['a\\ud83d\\ude00', 12, 'a'],
  ['a😀b', 2, 'a'],
  ['a😀b', 3, 'a😀'],
])('%s is shortened to %i units between characters', (source, limit, expected) => {
  expect(truncateStringSource(source, limit)).toBe(expected);
});

test('offsets map to the decoded string, except inside an escape', () => {
  // The source has nine units: `a`, a two-unit escape and a six-unit one. Offset 2 falls inside
  // the first escape, and 9 is the end of the text.
  expect([0, 1, 2, 3, 9].map((offset) => decodedOffset('a\\n\\u0041', offset))).toEqual([
    0,
    1,
    undefined,
    2,
    3,
  ]);
});
