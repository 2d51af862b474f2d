import { expect, test, vi } from 'vitest';
import type { PreviewAdmission } from '../../admission/preview-admission';
import { contentOf } from '../../zip/testing/test-archives';
import { prepareTable } from './prepare-table';

vi.mock('./grid', () => ({}));

async function open(name: string, text: string, admission: PreviewAdmission = { mode: 'full' }) {
  const content = contentOf(new TextEncoder().encode(text), name);
  if (admission.limit?.bytes) content.setPreviewLimit(admission.limit.bytes);
  const { workbookData, isPartial } = await prepareTable(content, {
    signal: new AbortController().signal,
    admission,
  });
  const sheet = workbookData.sheets['sheet-1']!;
  const rows = Object.values(sheet.cellData).map((row) => Object.values(row).map((cell) => cell.v));
  return { rows, sheet, isPartial };
}

test.each([
  [
    'texts that look like numbers and formulas',
    'a.csv',
    '-5,=1+1,+86 10,007',
    [['-5', '=1+1', '+86 10', '007']],
  ],
  ['quoted fields', 'a.csv', '"a,""b""",5" disk\r\nc\r\n', [['a,"b"', '5" disk'], ['c']]],
  ['text that starts like markup', 'a.csv', '<b>,x', [['<b>', 'x']]],
  ['tabs', 'a.TSV', 'a,b\tc', [['a,b', 'c']]],
  ['an empty file', 'a.csv', '', []],
  [
    'semicolons',
    'a.csv',
    'fare;"a;b"\nadult;4,50\n\n',
    [
      ['fare', 'a;b'],
      ['adult', '4,50'],
    ],
  ],
  [
    'semicolons between decimals alone',
    'a.csv',
    '1,5;2,5\n3,5;4,5',
    [
      ['1,5', '2,5'],
      ['3,5', '4,5'],
    ],
  ],
  ['commas beside as many semicolons', 'a.csv', 'a;b,1;2', [['a;b', '1;2']]],
  ['commas of which none separates', 'a.csv', 'one\ntwo, three', [['one'], ['two', ' three']]],
])('%s', async (_, name, text, expected) => expect((await open(name, text)).rows).toEqual(expected));

test('a field over two lines gets a row that shows both', async () => {
  const { rows, sheet } = await open('a.csv', 'a\n"two\r\nlines"');
  expect(rows[1]).toEqual(['two\nlines']);
  expect(sheet.rowData).toEqual({ 1: { h: 44 } });
});

test.each([
  ['drops a record that is cut inside its quotes', { bytes: 9, records: 5 }, [['a'], ['b']]],
  ['stops at the record limit', { bytes: 9, records: 1 }, [['a']]],
])('a partial read %s', async (_, limit, rows) => {
  expect(await open('a.csv', 'a\nb\n"c\ncccc"\nd', { mode: 'partial', limit })).toMatchObject({
    rows,
    isPartial: true,
  });
});
