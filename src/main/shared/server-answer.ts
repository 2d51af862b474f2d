import type { ProxyFetchResponse } from '@shared/proxy';
import { thrownMessage } from '@shared/thrown-values';
import { type Fields, fieldsOf, isRecord, parseJson, textField } from '@shared/untyped-input';

export type ServerAnswer =
  | {
      ok: true;
      status: number;
      result: unknown;
      /** The parsed body; undefined when the response had none. */
      document: unknown;
      hasMore: boolean;
    }
  | { ok: false; status: number; code: string; message: string; document: unknown };

/** The status of a request that got no response. */
export const UNANSWERED = 0;

export const NO_ENVELOPE = '服务返回的不是有效的 JSON 响应，可能需要先登录网关';

/** Reads the server's envelope. A refusal is a failure whatever the status it came with. */
export function readServerAnswer(
  response: Pick<ProxyFetchResponse, 'status' | 'bodyText' | 'bodyBase64'>,
): ServerAnswer {
  const { status } = response;
  const text = responseText(response);
  const document = parseJson(text);
  const body = fieldsOf(document);
  const gatewayError = fieldsOf(body.ResponseMetadata).Error;
  if (status < 200 || status > 299 || body.status === 'error' || isRecord(gatewayError)) {
    const error = fieldsOf(body.error);
    const gateway = fieldsOf(gatewayError);
    return {
      ok: false,
      status,
      document,
      code: textField(error, 'code') || textField(gateway, 'Code') || `HTTP_${status}`,
      message: textField(error, 'message') || textField(gateway, 'Message') || looseMessage(body),
    };
  }
  // A gateway's sign-in page arrives with status 200.
  if (document === undefined && text.trim()) {
    return { ok: false, status, document, code: 'INVALID_RESPONSE', message: NO_ENVELOPE };
  }
  const result = 'result' in body ? body.result : 'Result' in body ? body.Result : document;
  return { ok: true, status, document, result, hasMore: body.has_more === true };
}

/** Converts a transport error into a failed result. */
export function noAnswer(error: unknown): Extract<ServerAnswer, { ok: false }> {
  const message = thrownMessage(error);
  return { ok: false, status: UNANSWERED, code: 'NO_ANSWER', message, document: undefined };
}

/** Returns the body of a response as text, decoding base64 if needed. */
function responseText({ bodyText, bodyBase64 }: Pick<ProxyFetchResponse, 'bodyText' | 'bodyBase64'>): string {
  return bodyBase64 ? Buffer.from(bodyBase64, 'base64').toString('utf8') : bodyText;
}

/** Some responses put their message outside the error object. */
function looseMessage(body: Fields): string {
  return (
    textField(body, 'error') ||
    textField(fieldsOf(body.result), 'error') ||
    textField(body, 'message') ||
    textField(body, 'detail') ||
    ''
  );
}
