import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { idText, requestIdFromText } from '@workspace-ui/client/request-error';

/** The ids that trace a failed request on the server. */
export interface ErrorIds {
  code?: string;
  statusCode?: number;
  requestId?: string;
  /** Only when it differs from the request id. */
  logId?: string;
}

const MAX_CAUSES = 4;

/**
 * Extracts ids from an error of any shape. Checks the error, its response, its causes and then the displayed
 * text.
 */
export function extractErrorIds(error: unknown, text = ''): ErrorIds {
  return readIds(error, text, 0);
}

function readIds(error: unknown, text: string, level: number): ErrorIds {
  if (!isPlainObject(error) || level > MAX_CAUSES) return { requestId: requestIdFromText(text) };
  const response = recordOrEmpty(error.response);
  const data = recordOrEmpty(response.data);
  const metadata = recordOrEmpty(data.ResponseMetadata);
  const cause = error.cause === undefined ? {} : readIds(error.cause, '', level + 1);

  const logId = idText(error.logId) ?? headerValue(response.headers, 'x-kq-logid') ?? cause.logId;
  const requestId =
    idText(error.requestId) ??
    idText(metadata.RequestId) ??
    idText(data.request_id) ??
    headerValue(response.headers, 'x-request-id') ??
    cause.requestId ??
    idInText(error.backendMessage) ??
    idInText(error.message) ??
    requestIdFromText(text) ??
    logId;
  return {
    code: idText(error.code) ?? idText(recordOrEmpty(metadata.Error).Code) ?? cause.code,
    statusCode: positive(error.statusCode ?? error.status ?? response.status) ?? cause.statusCode,
    requestId,
    logId: logId === requestId ? undefined : logId,
  };
}

const idInText = (value: unknown) => (typeof value === 'string' ? requestIdFromText(value) : undefined);

const positive = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined;

/** Reads a header from a `Headers` object or a plain record. */
export function headerValue(headers: unknown, name: string): string | undefined {
  if (!isPlainObject(headers)) return undefined;
  if (typeof headers.get === 'function') return idText(headers.get(name));
  const values = Object.entries(headers).filter(([key]) => key.toLowerCase() === name.toLowerCase());
  return values.map(([, value]) => idText(value)).find(Boolean);
}

/** Returns an error's own message, unchanged. */
export function errorMessageText(error: unknown): string | undefined {
  const text = error instanceof Error ? error.message : error;
  return typeof text === 'string' && text.trim() ? text : undefined;
}
