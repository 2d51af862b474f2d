import { expect, test } from 'vitest';
import { rowAtLine, searchWorkbook, sheetText } from './search-workbook';
import type { SheetData } from './workbook-snapshot';

const sheet = (id: string, more: Partial<SheetData>): SheetData => ({
  id,
  name: id,
  rowCount: 9,
  columnCount: 9,
  cellData: {},
  ...more,
});

const fares = sheet('fares', {
  cellData: {
    0: { 0: { v: 'Fare', t: 1 }, 2: { v: 0.25, t: 2, w: '25%' } },
    2: { 0: { v: 'a\tb "c"', t: 1 } },
    3: { 0: { v: 'Hidden fare', t: 1 } },
  },
  rowData: { 3: { hd: 1 } },
});
const notes = sheet('notes', { cellData: { 7: { 1: { v: 'no fare', t: 1 } } } });
const book = { id: 'w', name: 'w', sheetOrder: ['notes', 'fares'], sheets: { fares, notes } };

test.each([
  ['FARE', ['notes 7:1', 'fares 0:0']],
  ['25%', ['fares 0:2']],
  ['', []],
])('"%s" is found in the cells as they are shown, in the order of the sheets', (query, found) => {
  const hits = searchWorkbook(book, query);
  expect(hits.map(({ sheetId, row, column }) => `${sheetId} ${row}:${column}`)).toEqual(found);
});

test('the text of a sheet keeps its empty cells and rows', () => {
  expect(sheetText(fares)).toBe('Fare\t\t25%\n\n"a\tb ""c"""\nHidden fare');
});

test.each([
  [1, 0],
  [3, 2],
  [4, 2],
  [5, 3],
  [7, 5],
])('line %i of a text file is in row %i', (line, row) => {
  const broken = sheet('csv', {
    cellData: { 0: { 0: { v: 'a', t: 1 } }, 2: { 0: { v: 'b\nc', t: 1 } }, 3: { 0: { v: 'd', t: 1 } } },
  });
  expect(rowAtLine(broken, line)).toBe(row);
});
