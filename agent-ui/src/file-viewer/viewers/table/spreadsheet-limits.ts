export const spreadsheetLimits = {
  maxVisibleSheets: 100,
  maxSheetRows: 200_000,
  maxSheetCols: 2_000,
  maxCells: 2_000_000,
  /** Counted in UTF-16 units. */
  maxCellTextBytes: 1_048_576,
  maxMerges: 50_000,
  maxSharedStringBytes: 67_108_864,
  zipMaxEntries: 10_000,
  zipMaxEntryBytes: 67_108_864,
  zipMaxTotalBytes: 268_435_456,
  zipMaxCompressionRatio: 100,
  workerTimeoutMs: 30_000,
};

export type SpreadsheetLimits = typeof spreadsheetLimits;
