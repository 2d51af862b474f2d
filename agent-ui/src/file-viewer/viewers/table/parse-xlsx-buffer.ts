import { read, type WorkBook } from '@e965/xlsx';
import { thrownMessage } from '@shared/thrown-values';
import { buildWorkbookData } from './build-workbook-data';
import { rebuildZip } from './rebuild-zip';
import { corruptSpreadsheet, encryptedSpreadsheet } from './spreadsheet-error';
import { spreadsheetLimits } from './spreadsheet-limits';
import type { WorkbookSnapshot } from './workbook-snapshot';
import { checkXlsxMagic } from './xlsx-protocol';

export async function parseXlsxBuffer(buffer: ArrayBuffer): Promise<WorkbookSnapshot> {
  checkXlsxMagic(buffer);
  const archive = await rebuildZip(new Uint8Array(buffer), spreadsheetLimits);
  return { isTextFormat: false, ...buildWorkbookData(readWorkbook(archive)) };
}

function readWorkbook(archive: Uint8Array): WorkBook {
  try {
    // Without `cellStyles` the reader drops sizes, hidden columns and formulas that have no cached result.
    return read(archive, { type: 'array', dense: true, cellNF: true, cellStyles: true, cellHTML: false });
  } catch (error) {
    const message = thrownMessage(error);
    throw /password|encrypt/i.test(message) ? encryptedSpreadsheet(message) : corruptSpreadsheet(message);
  }
}
