import { thrownMessage } from '@shared/thrown-values';
import { corruptSpreadsheet, spreadsheetError, spreadsheetOverLimit } from './spreadsheet-error';
import { spreadsheetLimits } from './spreadsheet-limits';
import type { WorkbookSnapshot } from './workbook-snapshot';
import {
  checkXlsxMagic,
  type XlsxReadyMessage,
  type XlsxTaskReply,
  type XlsxTaskRequest,
} from './xlsx-protocol';

type XlsxWorker = Pick<Worker, 'onmessage' | 'onerror' | 'onmessageerror' | 'postMessage' | 'terminate'>;

export interface XlsxControllerOptions {
  createWorker?: () => XlsxWorker;
  bootTimeoutMs?: number;
  timeoutMs?: number;
}

let lastTaskId = 0;

/** Parses a workbook in a worker of its own, which is always terminated. The caller keeps its buffer. */
export async function parseXlsxInWorker(
  buffer: ArrayBuffer,
  signal: AbortSignal,
  options: XlsxControllerOptions = {},
): Promise<WorkbookSnapshot> {
  const { bootTimeoutMs = 10_000, timeoutMs = spreadsheetLimits.workerTimeoutMs } = options;
  signal.throwIfAborted();
  checkXlsxMagic(buffer);
  const taskId = ++lastTaskId;
  const worker = startWorker(options.createWorker);
  const settled = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    return await new Promise((resolve, reject) => {
      const failAfter = (delayMs: number, message: string) => {
        clearTimeout(timer);
        timer = setTimeout(() => reject(spreadsheetOverLimit(message)), delayMs);
      };
      let isSent = false;
      const send = () => {
        isSent = true;
        failAfter(timeoutMs, 'XLSX parsing timed out');
        try {
          const request: XlsxTaskRequest = { version: 1, taskId, buffer: buffer.slice(0) };
          worker.postMessage(request, [request.buffer]);
        } catch (error) {
          reject(corruptSpreadsheet(thrownMessage(error)));
        }
      };

      failAfter(bootTimeoutMs, 'XLSX parser Worker boot timed out');
      signal.addEventListener('abort', () => reject(signal.reason), { signal: settled.signal });
      worker.onerror = () => reject(corruptSpreadsheet('XLSX parser Worker exited unexpectedly'));
      worker.onmessageerror = () =>
        reject(corruptSpreadsheet('Cannot deserialize XLSX parser Worker response'));
      worker.onmessage = ({ data }: MessageEvent<XlsxReadyMessage | XlsxTaskReply | undefined>) => {
        if (data?.version !== 1) return;
        if (data.type === 'ready') return isSent ? undefined : send();
        if (data.taskId !== taskId) return;
        if (data.type === 'success') resolve(data.result);
        if (data.type === 'error') reject(spreadsheetError(data.downloadReason, data.message));
      };
    });
  } finally {
    clearTimeout(timer);
    settled.abort();
    worker.onmessage = worker.onerror = worker.onmessageerror = null;
    worker.terminate();
  }
}

function startWorker(createWorker: () => XlsxWorker = createModuleWorker): XlsxWorker {
  try {
    return createWorker();
  } catch {
    throw corruptSpreadsheet('Failed to start XLSX parser Worker');
  }
}

function createModuleWorker(): Worker {
  return new Worker(new URL('./xlsx.worker.ts', import.meta.url), {
    type: 'module',
    name: 'file-viewer-xlsx',
  });
}
