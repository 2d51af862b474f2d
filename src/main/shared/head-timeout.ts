import type { Response } from 'undici';

/** Aborts a request whose response headers take longer than `limitMs`. The body has no time limit. */
export async function withHeadTimeout(
  limitMs: number,
  signal: AbortSignal | null | undefined,
  send: (signal: AbortSignal) => Promise<Response>,
): Promise<Response> {
  const timeout = new AbortController();
  const timer = setTimeout(() => timeout.abort(new Error('连接超时')), limitMs);
  const either = signal ? AbortSignal.any([signal, timeout.signal]) : timeout.signal;
  return send(either).finally(() => clearTimeout(timer));
}
