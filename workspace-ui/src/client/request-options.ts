import type { RequestOptions } from './kx-client';

/** Returns a signal that aborts as soon as one of the given signals does. */
export function joinSignals(...signals: (AbortSignal | undefined)[]): AbortSignal {
  return AbortSignal.any(signals.filter((signal) => signal !== undefined));
}

/** Returns the options with a request that also ends when `signal` aborts. */
export function withSignal(options: RequestOptions | undefined, signal: AbortSignal | undefined) {
  return { ...options, signal: joinSignals(options?.signal, signal) };
}

/** A time-out also aborts a signal, but unlike other aborts it is a failure. */
export const isTimeout = (reason: unknown): boolean =>
  reason instanceof DOMException && reason.name === 'TimeoutError';
