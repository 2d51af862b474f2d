import type { CellObject } from '@e965/xlsx';
import { decodeBytes } from '../../decoding/decode-bytes';
import { detectEncoding } from '../../decoding/detect-encoding';
import { TimeSlice } from '../../time-slice';
import { buildWorkbookData } from './build-workbook-data';
import { delimitedRecords, type Separator } from './delimited-records';
import { detectSeparator } from './detect-separator';
import { spreadsheetOverLimit } from './spreadsheet-error';
import { spreadsheetLimits } from './spreadsheet-limits';
import type { ShownPart, WorkbookSnapshot } from './workbook-snapshot';

export interface DelimitedFormat {
  /** By default it follows from the first lines. */
  separator?: Separator;
  /** Present when only the head of the file is shown. */
  rowLimit?: number;
  /** The bytes end before the file does. */
  isCutOff: boolean;
}

const SHEET_NAME = 'Sheet1';
const MIN_COLUMN_WIDTH = 11;
const MAX_COLUMN_WIDTH = 48;

/** Turns CSV or TSV into a sheet of texts. Nothing is taken for a number, a date or a formula. */
export async function parseDelimitedTable(
  bytes: Uint8Array,
  { separator, rowLimit, isCutOff }: DelimitedFormat,
  signal: AbortSignal,
): Promise<WorkbookSnapshot> {
  const text = decodeBytes(bytes, detectEncoding(bytes, isCutOff), isCutOff);
  const slice = new TimeSlice(signal);
  const maxRows = rowLimit ?? spreadsheetLimits.maxSheetRows;
  const rows: CellObject[][] = [];
  let cellCount = 0;
  const shown: ShownPart = {};
  for (const record of delimitedRecords(text, separator ?? detectSeparator(text), isCutOff)) {
    if (rows.length === maxRows) {
      shown.rows = maxRows;
      break;
    }
    if (record.length > spreadsheetLimits.maxSheetCols) shown.columns = spreadsheetLimits.maxSheetCols;
    const fields = record.slice(0, spreadsheetLimits.maxSheetCols);
    // Counted here as well, so that a huge file is refused before it fills the memory.
    cellCount += fields.filter(Boolean).length;
    if (cellCount > spreadsheetLimits.maxCells) throw spreadsheetOverLimit('Cell count exceeded');
    rows.push(fields.map((v) => ({ t: 's', v })));
    if (slice.isUsedUp) await slice.pause();
  }
  const workbook = {
    SheetNames: [SHEET_NAME],
    Sheets: { [SHEET_NAME]: { '!data': rows, '!cols': fitColumns(rows) } },
  };
  if (isCutOff) shown.rows = rows.length;
  const isPartial = shown.rows !== undefined || shown.columns !== undefined;
  return { isTextFormat: true, ...buildWorkbookData(workbook), isPartial, shown };
}

/** A text file has no column widths, so they are estimated from its first rows, in characters. */
function fitColumns(rows: CellObject[][]) {
  const widths: number[] = [];
  for (const row of rows.slice(0, 100)) {
    for (const [column, { v }] of row.entries()) {
      const needed = Math.max(...String(v).split('\n', 20).map(widthOfLine));
      widths[column] = Math.max(widths[column] ?? MIN_COLUMN_WIDTH, Math.min(needed, MAX_COLUMN_WIDTH));
    }
  }
  return widths.map((width) => ({ width }));
}

/** East Asian characters count twice. */
const widthOfLine = (line: string) =>
  line.slice(0, MAX_COLUMN_WIDTH).replace(/[\u2e80-\uffff]/g, '..').length + 2;
