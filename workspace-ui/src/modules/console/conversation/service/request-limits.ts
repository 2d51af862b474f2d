import { joinSignals } from '@workspace-ui/client/request-options';
import { botError } from './bot-errors';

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
  } catch (error) {
    // The request may reject with an abort of its own, which doesn't say why.
    throw limit.signal.aborted && !signal.aborted ? limit.signal.reason : error;
  } finally {
    clearTimeout(timer);
  }
}
