import { thrownMessage } from '@shared/thrown-values';
import { parseXlsxBuffer } from './parse-xlsx-buffer';
import { resolveDownloadReason } from './spreadsheet-error';
import type { XlsxReadyMessage, XlsxTaskReply, XlsxTaskRequest } from './xlsx-protocol';

const post = (message: XlsxReadyMessage | XlsxTaskReply) => self.postMessage(message);

self.onmessage = async ({ data }: MessageEvent<XlsxTaskRequest | undefined>) => {
  if (data?.version !== 1 || !Number.isSafeInteger(data.taskId) || !(data.buffer instanceof ArrayBuffer))
    return;
  const { taskId, buffer } = data;
  try {
    post({ version: 1, taskId, type: 'success', result: await parseXlsxBuffer(buffer) });
  } catch (error) {
    const message = thrownMessage(error);
    post({ version: 1, taskId, type: 'error', message, downloadReason: resolveDownloadReason(error) });
  }
};

post({ version: 1, type: 'ready' });
