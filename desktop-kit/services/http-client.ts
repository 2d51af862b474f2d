import { setImmediate as nextPhase } from 'node:timers/promises';
import { Agent, fetch, type RequestInit, type Response } from 'undici';

// A server may think, or stay silent between two events, for as long as it likes: only the 10 s
// for connecting stay.
const agent = new Agent({ headersTimeout: 0, bodyTimeout: 0 });

/** The platform's fetch without its hidden time-outs; a failure says what happened. */
export async function httpFetch(url: string, init: RequestInit = {}): Promise<Response> {
  // After a long computation, such as reading a large upload, idle connections may have been closed
  // without our knowing: one whole turn of the event loop brings the news.
  await nextPhase();
  await nextPhase();
  try {
    return await fetch(url, { ...init, dispatcher: agent });
  } catch (error) {
    throw failureReason(error);
  }
}

/** The client reports "fetch failed" or "terminated" and keeps the reason behind it. */
export function failureReason(error: unknown): unknown {
  const cause = error instanceof TypeError ? error.cause : undefined;
  if (cause instanceof AggregateError) return cause.errors[0] ?? cause;
  return cause instanceof Error ? cause : error;
}
