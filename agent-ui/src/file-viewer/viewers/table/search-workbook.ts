import { createMatcher } from '../../annotations/find-matches';
import type { Cell, SheetData, WorkbookData } from './workbook-snapshot';

export interface CellHit {
  sheetId: string;
  row: number;
  column: number;
}

/** Finds the cells whose text, as it is shown, contains the query. Hidden rows and columns are left out. */
export function searchWorkbook({ sheetOrder, sheets }: WorkbookData, query: string): CellHit[] {
  const hits: CellHit[] = [];
  if (!query) return hits;
  const findIn = createMatcher(query);
  for (const sheetId of sheetOrder) {
    const { cellData, rowData, columnData } = sheets[sheetId]!;
    for (const [rowKey, cells] of Object.entries(cellData)) {
      const row = Number(rowKey);
      if (rowData?.[row]?.hd) continue;
      for (const [columnKey, cell] of Object.entries(cells)) {
        const column = Number(columnKey);
        if (!columnData?.[column]?.hd && findIn(cellText(cell)).length > 0)
          hits.push({ sheetId, row, column });
      }
    }
  }
  return hits;
}

/** Returns a sheet as lines of fields that tabs separate, as spreadsheet programs copy it. */
export function sheetText({ cellData }: SheetData): string {
  const rows = Object.entries(cellData).map(([row, cells]) => [Number(row), cells] as const);
  const lines = Array.from({ length: (rows.at(-1)?.[0] ?? -1) + 1 }, () => '');
  for (const [row, cells] of rows) {
    const fields: string[] = [];
    for (const [column, cell] of Object.entries(cells)) fields[Number(column)] = quoted(cellText(cell));
    lines[row] = Array.from(fields, (field = '') => field).join('\t');
  }
  return lines.join('\n');
}

/** Returns the row of a text file's sheet that holds a line. A quoted field may run over several lines. */
export function rowAtLine({ cellData }: SheetData, line: number): number {
  let innerBreaks = 0;
  for (const [key, cells] of Object.entries(cellData)) {
    const row = Number(key);
    const breaks = Object.values(cells).reduce((sum, cell) => sum + cellText(cell).split('\n').length - 1, 0);
    if (line - 1 <= row + innerBreaks + breaks) return Math.min(row, line - 1 - innerBreaks);
    innerBreaks += breaks;
  }
  return line - 1 - innerBreaks;
}

const cellText = ({ w, v }: Cell): string => w ?? String(v);

const quoted = (text: string): string => (/[\t\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
