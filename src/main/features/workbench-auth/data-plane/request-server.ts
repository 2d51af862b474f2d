import { failureReason } from '@desktop-kit/services/http-client';
import { readText } from '@desktop-kit/services/response-body';
import {
  isReasonInStatus,
  noResponse,
  readServerResult,
  type ServerResult,
} from '@main/shared/server-result';
import { FormData } from 'undici';
import type { DataFetch } from './data-fetch';

/** Never throws: a transport error is returned as a failure. A plain object is sent as JSON. */
export async function requestServer(
  dataFetch: DataFetch,
  method: 'GET' | 'POST',
  path: string,
  body?: FormData | Record<string, unknown>,
): Promise<ServerResult & { text: string }> {
  const content =
    body === undefined || body instanceof FormData
      ? { body }
      : { body: JSON.stringify(body), headers: { 'Content-Type': 'application/json' } };
  try {
    const response = await dataFetch(path, { method, ...content });
    const text = await readText(response);
    return { ...readServerResult({ status: response.status, bodyText: text }, method), text };
  } catch (error) {
    // The body may have been cut, which isn't the client's own error.
    return { ...noResponse(failureReason(error)), text: '' };
  }
}

/** Extracts the result of a read request. An HTTP error is reported by its status code. */
export function readResult(
  result: ServerResult,
  failure: string,
): { ok: true; result: unknown } | { ok: false; error: string } {
  const { status } = result;
  if (result.ok && result.document !== undefined) return { ok: true, result: result.result };
  const message =
    result.ok || isReasonInStatus(status) || result.code === 'INVALID_RESPONSE' ? '' : result.message;
  return { ok: false, error: message || `${failure}（HTTP ${status}）` };
}
