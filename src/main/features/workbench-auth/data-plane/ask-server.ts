import { noAnswer, readServerAnswer, type ServerAnswer, UNANSWERED } from '@main/shared/server-answer';
import { FormData } from 'undici';
import type { DataFetch } from './data-fetch';

/** Never throws: a transport error is returned as a failure. A plain object is sent as JSON. */
export async function askServer(
  dataFetch: DataFetch,
  method: 'GET' | 'POST',
  path: string,
  body?: FormData | Record<string, unknown>,
): Promise<ServerAnswer & { text: string }> {
  const content =
    body === undefined || body instanceof FormData
      ? { body }
      : { body: JSON.stringify(body), headers: { 'Content-Type': 'application/json' } };
  try {
    const response = await dataFetch(path, { method, ...content });
    const text = await response.text();
    return { ...readServerAnswer({ status: response.status, bodyText: text }), text };
  } catch (error) {
    return { ...noAnswer(error), text: '' };
  }
}

/** Extracts the result of a read request. An HTTP error is reported by its status code. */
export function readResult(
  answer: ServerAnswer,
  failure: string,
): { ok: true; result: unknown } | { ok: false; error: string } {
  const { status } = answer;
  if (answer.ok && answer.document !== undefined) return { ok: true, result: answer.result };
  const isRefusedByStatus = status !== UNANSWERED && (status < 200 || status > 299);
  const message = answer.ok || isRefusedByStatus || answer.code === 'INVALID_RESPONSE' ? '' : answer.message;
  return { ok: false, error: message || `${failure}（HTTP ${status}）` };
}
