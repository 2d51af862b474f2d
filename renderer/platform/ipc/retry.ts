import { wait } from '@shared/wait';

/** While the main process starts, its routes may not be registered yet. */
const IPC_RETRY_DELAYS_MS = [60, 120, 240, 400, 600, 800, 1000];

export interface RetryOptions {
  delaysMs?: readonly number[];
  sleep?: (ms: number) => Promise<void>;
  isRetryable?: (error: unknown) => boolean;
}

export async function retryIpc<T>(operation: () => Promise<T>, options: RetryOptions = {}): Promise<T> {
  const { delaysMs = IPC_RETRY_DELAYS_MS, sleep = wait, isRetryable = isRetryableIpcError } = options;
  for (let attempt = 0; ; attempt++) {
    try {
      return await operation();
    } catch (error) {
      const delay = delaysMs[attempt];
      if (delay === undefined || !isRetryable(error)) throw error;
      await sleep(delay);
    }
  }
}

function isRetryableIpcError(error: unknown): boolean {
  const text = (error instanceof Error ? error.message : String(error ?? '')).toLowerCase();
  return (
    text.includes('no handler registered') ||
    (text.includes('handler') && text.includes('ipc')) ||
    text.includes('not ready') ||
    text.includes('econnreset')
  );
}
