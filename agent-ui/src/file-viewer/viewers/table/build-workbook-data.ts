import type { CellObject, WorkBook, WorkSheet } from '@e965/xlsx';
import { clamp } from '@ui-base/numbers/clamp';
import { type CellRules, convertCell, lacksCachedResult } from './convert-cell';
import { corruptSpreadsheet, spreadsheetOverLimit } from './spreadsheet-error';
import { type SpreadsheetLimits, spreadsheetLimits } from './spreadsheet-limits';
import type { CellRange, SheetData, ShownPart, WorkbookSnapshot, WorkbookWarning } from './workbook-snapshot';

/** Data that all sheets of one conversion share. */
interface Conversion {
  limits: SpreadsheetLimits;
  rules: CellRules;
  warnings: Set<WorkbookWarning>;
  cellCount: number;
  shown: ShownPart;
}

const PIXELS_PER_POINT = 4 / 3;
// The reader's own pixel widths assume a narrower font than the grid draws.
const PIXELS_PER_CHARACTER = 8;
const LINE_HEIGHT = 19;
const MAX_LINES_IN_ROW = 20;

/** Converts a workbook that was read with dense rows into the grid's data. Hidden sheets are left out. */
export function buildWorkbookData(
  workbook: WorkBook,
  limits = spreadsheetLimits,
): Omit<WorkbookSnapshot, 'isTextFormat'> {
  const date1904 = Boolean(workbook.Workbook?.WBProps?.date1904);
  const rules = { maxTextLength: limits.maxCellTextBytes, date1904 };
  const conversion: Conversion = { limits, rules, warnings: new Set(), cellCount: 0, shown: {} };
  const hidden = new Set(
    workbook.Workbook?.Sheets?.filter((sheet) => sheet.Hidden).map((sheet) => sheet.name),
  );
  const names = workbook.SheetNames.filter((name) => !hidden.has(name) && workbook.Sheets[name]);
  if (names.length > limits.maxVisibleSheets) conversion.shown.sheets = limits.maxVisibleSheets;
  const sheets = names
    .slice(0, limits.maxVisibleSheets)
    .map((name, index) => convertSheet(`sheet-${index + 1}`, name, workbook.Sheets[name]!, conversion));
  if (sheets.length === 0) throw corruptSpreadsheet('No visible sheets');
  return {
    isPartial: Object.keys(conversion.shown).length > 0,
    shown: conversion.shown,
    warnings: [...conversion.warnings],
    workbookData: {
      id: 'workbook-1',
      name: 'Workbook',
      sheetOrder: sheets.map((sheet) => sheet.id),
      sheets: Object.fromEntries(sheets.map((sheet) => [sheet.id, sheet])),
    },
  };
}

function convertSheet(id: string, name: string, sheet: WorkSheet, conversion: Conversion): SheetData {
  const { limits } = conversion;
  const { cellData, tallRows, lastRow, lastColumn } = convertCells(sheet['!data'] ?? [], conversion);
  const rowCount = Math.min(lastRow + 100, limits.maxSheetRows);
  const columnCount = clamp(lastColumn + 20, 26, limits.maxSheetCols);
  const mergeData = (sheet['!merges'] ?? [])
    .slice(0, limits.maxMerges)
    .filter(({ s }) => s.r < rowCount && s.c < columnCount)
    .map(
      ({ s, e }): CellRange => ({
        startRow: s.r,
        endRow: Math.min(e.r, rowCount - 1),
        startColumn: s.c,
        endColumn: Math.min(e.c, columnCount - 1),
      }),
    );
  const storedRows = layoutUpTo(
    lastRow + 100,
    sheet['!rows'],
    'h',
    (row) => (row.hpt ?? 0) * PIXELS_PER_POINT,
  );
  const rowData = { ...tallRows, ...storedRows };
  const columnData = layoutUpTo(lastColumn + 50, sheet['!cols'], 'w', (column) =>
    column.width ? column.width * PIXELS_PER_CHARACTER : column.wpx,
  );
  return {
    id,
    name,
    cellData,
    rowCount,
    columnCount,
    ...(mergeData.length > 0 && { mergeData }),
    ...(Object.keys(rowData).length > 0 && { rowData }),
    ...(columnData && { columnData }),
  };
}

function convertCells(rows: (CellObject | undefined)[][], conversion: Conversion) {
  const { limits, rules, warnings, shown } = conversion;
  const isShown = (source: CellObject | undefined) => source && convertCell(source, rules);
  const cellData: SheetData['cellData'] = {};
  const tallRows: Record<number, { h: number }> = {};
  let lastRow = 0;
  let lastColumn = 0;
  if (rows.slice(limits.maxSheetRows).some((sources) => sources?.some(isShown)))
    shown.rows = limits.maxSheetRows;
  // The arrays are sparse, and `forEach` skips their holes.
  rows.slice(0, limits.maxSheetRows).forEach((sources, row) => {
    if (sources.slice(limits.maxSheetCols).some(isShown)) shown.columns = limits.maxSheetCols;
    sources.slice(0, limits.maxSheetCols).forEach((source, column) => {
      const cell = source && convertCell(source, rules);
      if (!cell) return;
      if (++conversion.cellCount > limits.maxCells) throw spreadsheetOverLimit('Cell count exceeded');
      if (lacksCachedResult(source)) warnings.add('formula-cache-missing');
      cellData[row] ??= {};
      cellData[row][column] = cell;
      if (cell.s?.tb) tallRows[row] = { h: Math.max(tallRows[row]?.h ?? 0, heightOfLines(String(cell.v))) };
      lastRow = row;
      lastColumn = Math.max(lastColumn, column);
    });
  });
  return { cellData, tallRows, lastRow, lastColumn };
}

/** The grid doesn't fit a row to its lines by itself. */
const heightOfLines = (text: string) => text.split('\n', MAX_LINES_IN_ROW).length * LINE_HEIGHT + 6;

/** Collects the sizes and hidden states of the rows or columns that have one. */
function layoutUpTo<Line extends { hidden?: boolean }>(
  last: number,
  lines: Line[] | undefined,
  sizeKey: 'h' | 'w',
  sizeOf: (line: Line) => number | undefined,
) {
  const entries = (lines ?? []).slice(0, last + 1).flatMap((line, index) => {
    const size = Math.round(sizeOf(line) ?? 0);
    if (!size && !line.hidden) return [];
    return [
      [index, { ...(size > 0 && { [sizeKey]: size }), ...(line.hidden && { hd: 1 as const }) }] as const,
    ];
  });
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}
