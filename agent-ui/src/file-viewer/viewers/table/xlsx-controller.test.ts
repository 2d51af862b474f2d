import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { parseXlsxInWorker } from './xlsx-controller';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start() {
  const worker = {
    onmessage: null as Worker['onmessage'],
    onerror: null,
    onmessageerror: null,
    postMessage: vi.fn(),
    terminate: vi.fn(),
  };
  const load = new AbortController();
  const buffer = Uint8Array.of(0x50, 0x4b, 3, 4).buffer;
  const outcome = parseXlsxInWorker(buffer, load.signal, { createWorker: () => worker }).catch(
    (error) => error,
  );
  const say = (data: object) =>
    worker.onmessage?.call(worker as never, { data: { version: 1, ...data } } as MessageEvent);
  return { worker, load, buffer, outcome, say };
}

test('sends a copy once, and takes only the reply to its own task', async () => {
  const { worker, buffer, outcome, say } = start();
  say({ type: 'ready' });
  say({ type: 'ready' });
  expect(worker.postMessage).toHaveBeenCalledOnce();
  const { taskId, buffer: sent } = worker.postMessage.mock.calls[0]![0];
  expect(sent).not.toBe(buffer);
  say({ type: 'success', taskId: taskId + 1, result: 'other task' });
  say({ type: 'success', taskId, version: 2, result: 'other version' });
  say({ type: 'success', taskId, result: 'ours' });
  expect(await outcome).toBe('ours');
  expect(worker.terminate).toHaveBeenCalledOnce();
});

test.each([
  ['never starts', false, 10_000, 'XLSX parser Worker boot timed out'],
  ['never answers', true, 30_000, 'XLSX parsing timed out'],
])('a worker that %s is ended', async (_, isReady, delay, message) => {
  const { worker, outcome, say } = start();
  if (isReady) say({ type: 'ready' });
  await vi.advanceTimersByTimeAsync(delay - 1);
  expect(worker.terminate).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(await outcome).toMatchObject({ message, downloadReason: 'spreadsheet-security-limit' });
  expect(worker.terminate).toHaveBeenCalledOnce();
});

test('leaving the file ends the worker', async () => {
  const { worker, load, outcome } = start();
  load.abort();
  expect(await outcome).toMatchObject({ name: 'AbortError' });
  expect(worker.terminate).toHaveBeenCalledOnce();
});
