import { GlobalWorkerOptions, getDocument, type PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';
import { PdfDataFiles } from './pdf-data-files';

const OPEN_TIMEOUT_MS = 30_000;

GlobalWorkerOptions.workerSrc = workerUrl;

/** Opens a document in a worker of its own, which takes over the bytes and lives until `signal` aborts. */
export async function openPdf(bytes: ArrayBuffer, signal: AbortSignal): Promise<PDFDocumentProxy> {
  signal.throwIfAborted();
  const task = getDocument({ data: bytes, BinaryDataFactory: PdfDataFiles, useWorkerFetch: false });
  // Destroying rejects when the worker is still starting, and ends it nevertheless.
  signal.addEventListener('abort', () => void task.destroy().catch(() => {}));
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    const message = `PDF worker did not open the document within ${OPEN_TIMEOUT_MS}ms`;
    timer = setTimeout(() => reject(new Error(message)), OPEN_TIMEOUT_MS);
  });
  return Promise.race([task.promise, timeout]).finally(() => clearTimeout(timer));
}

/** Returns the download reason for a failure that lies in the file, and nothing for any other. */
export function classifyPdfError(error: unknown): string | undefined {
  if (!(error instanceof Error)) return undefined;
  if (error.name === 'PasswordException') return 'encrypted-pdf';
  // The worker reports a fault in the file's structure as an unknown error.
  if (error.name !== 'InvalidPDFException' && error.name !== 'UnknownErrorException') return undefined;
  return /encryption|crypto/i.test(error.message) ? 'permission-denied' : 'corrupt-or-unsupported-pdf';
}
