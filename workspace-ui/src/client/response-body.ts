import { isAbortedRequest } from './aborted-request';
import { KxClientError } from './kx-client-error';

/** Nothing for a blank text and for one that isn't JSON. */
export function parseJsonBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The JSON of a body, else its text. */
export function parseBody(text: string): unknown {
  const json = parseJsonBody(text);
  return json === undefined && text.trim() ? text : json;
}

/** An abort passes as it came; whatever else went wrong on the way is a network error. */
export function toNetworkError(error: unknown, signal?: AbortSignal): never {
  if (isAbortedRequest(error, signal)) throw error;
  const message = error instanceof Error ? error.message : 'Network request failed';
  throw new KxClientError({ code: 'NETWORK_ERROR', message, cause: error });
}

export const readBodyText = (response: Response, signal?: AbortSignal): Promise<string> =>
  response.text().catch((error) => toNetworkError(error, signal));

export const readBodyBlob = (response: Response, signal?: AbortSignal): Promise<Blob> =>
  response.blob().catch((error) => toNetworkError(error, signal));
