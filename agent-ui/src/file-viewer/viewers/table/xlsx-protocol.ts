import { leadingSignature, SIGNATURES } from '../../zip/zip-format';
import {
  corruptSpreadsheet,
  encryptedSpreadsheet,
  type SpreadsheetDownloadReason,
} from './spreadsheet-error';
import type { WorkbookSnapshot } from './workbook-snapshot';

export interface XlsxReadyMessage {
  version: 1;
  type: 'ready';
}

export interface XlsxTaskRequest {
  version: 1;
  taskId: number;
  buffer: ArrayBuffer;
}

export type XlsxTaskReply = { version: 1; taskId: number } & (
  | { type: 'success'; result: WorkbookSnapshot }
  | { type: 'error'; message: string; downloadReason: SpreadsheetDownloadReason }
);

/** Throws unless the file starts like a ZIP archive. Both sides of the protocol check this. */
export function checkXlsxMagic(buffer: ArrayBuffer): void {
  const signature = leadingSignature(new Uint8Array(buffer));
  if (signature === SIGNATURES.compoundFile) throw encryptedSpreadsheet();
  if (signature !== SIGNATURES.localHeader) throw corruptSpreadsheet('Not a ZIP-based XLSX');
}
