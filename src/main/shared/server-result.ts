import { textFor } from '@desktop-kit/services/interface-language';
import { isNotSent } from '@desktop-kit/services/network-failure';
import { NOT_SENT } from '@shared/ipc-protocol';
import type { ProxyFetchResponse } from '@shared/proxy';
import { INVALID_RESPONSE, isRefused, readEnvelope } from '@shared/server-envelope';
import { thrownMessage } from '@shared/thrown-values';

export type ServerResult =
  | {
      ok: true;
      status: number;
      result: unknown;
      /** The parsed body; undefined when the response had none. */
      document: unknown;
      hasMore: boolean;
      /** An error that the server reports inside a success. */
      message?: string;
    }
  | { ok: false; status: number; code: string; message: string; document: unknown };

/** The status of a request that got no response. */
export const NO_RESPONSE = 0;

/** The status of a request whose API key or session the server doesn't accept. */
export const KEY_REFUSED = 401;

export const noEnvelope = () =>
  textFor(
    '服务返回的不是有效的 JSON 响应，可能需要先登录网关',
    "The server's response isn't valid JSON. You may have to sign in to a gateway first.",
  );

const NO_CONTENT = 204;

/**
 * Reads the server's envelope. A refusal is a failure whatever the status it came with, and so is a write that
 * nothing confirms.
 */
export function readServerResult(
  response: Pick<ProxyFetchResponse, 'status' | 'bodyText' | 'bodyBase64'>,
  method = 'GET',
): ServerResult {
  const { status } = response;
  const { ok, body, result, hasMore, code, message } = readEnvelope(status, responseText(response));
  if (ok && method !== 'GET' && status !== NO_CONTENT && body == null) {
    return { ok: false, status, document: body, code: INVALID_RESPONSE, message: noEnvelope() };
  }
  if (ok) return { ok, status, document: body, result, hasMore, message };
  return {
    ok,
    status,
    document: typeof body === 'string' ? undefined : body,
    code: code ?? `HTTP_${status}`,
    message: message ?? (code === INVALID_RESPONSE ? noEnvelope() : ''),
  };
}

/** A gateway's own page for an unknown address isn't the server's word. */
export function isNotFound(response: ServerResult): boolean {
  const { ok, document, status } = response;
  return !ok && document !== undefined && (status === 404 || response.code === 'NOT_FOUND');
}

/** Whether the status says more than the message. A refused key has a message that says how to renew it. */
export function isReasonInStatus(status: number): boolean {
  return status !== NO_RESPONSE && status !== KEY_REFUSED && (status < 200 || status > 299);
}

/** Converts a transport error into a failed result. */
export function noResponse(error: unknown): Extract<ServerResult, { ok: false }> {
  const code = isNotSent(error) ? NOT_SENT : 'NO_ANSWER';
  return { ok: false, status: NO_RESPONSE, code, message: thrownMessage(error), document: undefined };
}

/** Whether a write that this response doesn't confirm may have been carried out all the same. */
export function isUnconfirmed(response: ServerResult): boolean {
  const wasSent = response.ok || response.code !== NOT_SENT;
  return wasSent && !isRefused(response.status, response.document);
}

/** Returns the body of a response as text, decoding base64 if needed. */
function responseText({ bodyText, bodyBase64 }: Pick<ProxyFetchResponse, 'bodyText' | 'bodyBase64'>): string {
  return bodyBase64 ? Buffer.from(bodyBase64, 'base64').toString('utf8') : bodyText;
}
