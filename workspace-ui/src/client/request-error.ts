import { isPlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { KxClientError } from './kx-client-error';

const REQUEST_ID_IN_TEXT = /request\s*id\s*[:：]\s*([\w-]+)/i;

/** Extracts the id in a sentence like "Request ID: 7f-3". */
export const requestIdFromText = (text: string): string | undefined => REQUEST_ID_IN_TEXT.exec(text)?.[1];

/** Extracts the ids that let the server's operators trace a request. */
function extractRequestIds(
  response: Response,
  body: unknown,
  message: string,
): { requestId?: string; logId?: string } {
  const { request_id, error, ResponseMetadata } = recordOrEmpty(body);
  const logId = idText(response.headers.get('x-kq-logid'));
  const requestId =
    idText(response.headers.get('x-request-id')) ??
    idText(request_id) ??
    idText(recordOrEmpty(error).request_id) ??
    idText(recordOrEmpty(ResponseMetadata).RequestId) ??
    requestIdFromText(message) ??
    logId;
  return { requestId, logId: logId === requestId ? undefined : logId };
}

/** Blank strings count as missing. */
export const idText = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined;

/** Builds an error from the server's message if there is one, or else from the HTTP status. */
export function buildRequestError(response: Response, body: unknown, fallbackCode?: string): KxClientError {
  const error = recordOrEmpty(recordOrEmpty(body).error);
  const gateway = recordOrEmpty(gatewayErrorOf(body));
  const message = textOrNothing(error.message ?? gateway.Message) ?? response.statusText;
  return new KxClientError({
    code: idText(error.code) ?? idText(gateway.Code) ?? fallbackCode ?? `HTTP_${response.status}`,
    message,
    statusCode: response.status,
    details: error.details,
    ...extractRequestIds(response, body, message),
    responseBody: body,
  });
}

/** Both the server and its gateway may report a failure with status 200. */
export const isRefusal = (body: unknown): boolean =>
  recordOrEmpty(body).status === 'error' || isPlainObject(gatewayErrorOf(body));

export function throwIfBusinessError(response: Response, body: unknown): void {
  if (isRefusal(body)) throw buildRequestError(response, body, 'UNKNOWN');
}

const gatewayErrorOf = (body: unknown) => recordOrEmpty(recordOrEmpty(body).ResponseMetadata).Error;
