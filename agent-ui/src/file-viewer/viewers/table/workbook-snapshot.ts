export type WorkbookWarning = 'formula-cache-missing';

/** The grid's codes for the type of a value. Without one it would guess, and turn `007` into 7. */
export const CELL_TYPES = { text: 1, number: 2, boolean: 3 } as const;

interface CellStyle {
  /** The number format. */
  n?: { pattern: string };
  /** The grid's code for wrapping, which it needs to break a text at its line feeds. */
  tb?: 3;
  /** The grid's code for top alignment. */
  vt?: 1;
}

export interface Cell {
  v: string | number | boolean;
  t: (typeof CELL_TYPES)[keyof typeof CELL_TYPES];
  s?: CellStyle;
  /** The text of a number that has a format of its own. The grid formats it itself; this is for the search. */
  w?: string;
}

/** Rows and columns count from 0, and both ends are included. */
export interface CellRange {
  startRow: number;
  endRow: number;
  startColumn: number;
  endColumn: number;
}

/** One sheet in the form that the grid reads. Sizes are pixels, and `hd` marks what is hidden. */
export interface SheetData {
  id: string;
  name: string;
  cellData: Record<number, Record<number, Cell>>;
  rowCount: number;
  columnCount: number;
  mergeData?: CellRange[];
  rowData?: Record<number, { h?: number; hd?: 1 }>;
  columnData?: Record<number, { w?: number; hd?: 1 }>;
}

export interface WorkbookData {
  id: string;
  name: string;
  sheetOrder: string[];
  sheets: Record<string, SheetData>;
}

/** How many rows, columns or sheets are shown of more. What is shown whole has no number. */
export type ShownPart = Partial<Record<'rows' | 'columns' | 'sheets', number>>;

export interface WorkbookSnapshot {
  isPartial: boolean;
  shown: ShownPart;
  isTextFormat: boolean;
  warnings: WorkbookWarning[];
  workbookData: WorkbookData;
}
