import { joinSignals } from '@workspace-ui/client/request-options';
import { botError } from './bot-errors';

/** Rejects as soon as the signal aborts, because not every transport ends its requests then. */
export function abortable<T>(signal: AbortSignal, work: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(signal.reason);
    if (signal.aborted) abort();
    signal.addEventListener('abort', abort, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
  });
}

/** Gives a request `limitMs` to answer. Without an answer, it may still have reached the server. */
export async function withTimeLimit<T>(
  limitMs: number,
  signal: AbortSignal,
  request: (signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(botError('BOT_NO_ANSWER')), limitMs);
  try {
    return await request(joinSignals(signal, limit.signal));
  } finally {
    clearTimeout(timer);
  }
}
