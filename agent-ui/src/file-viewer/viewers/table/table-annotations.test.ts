import { expect, test } from 'vitest';
import { annotatedRanges } from './table-annotations';

test.each([
  ['reversed rows', 'sheet-1', { r1: 5, r2: 2 }, [{ startRow: 2, endRow: 5 }]],
  ['negative and fractional rows', 'sheet-1', { r1: -3, r2: 1.7 }, [{ startRow: 0, endRow: 1 }]],
  ['a missing row', 'sheet-1', { r1: 1 }, []],
  ['no sheet', '', { r1: 1, r2: 1 }, []],
])('an annotation with %s', (_, sheetId, rows, expected) => {
  const anchor = { sheetId, range: { ...rows, c1: 0, c2: 0 } };
  expect(annotatedRanges([{ id: 'a', fileType: 'table', anchor }], 'red')).toMatchObject(expected);
});
