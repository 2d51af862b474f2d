import { parseJson } from '@shared/untyped-input';
import { isAbortedRequest } from './aborted-request';
import { KxClientError } from './kx-client-error';

/** Returns undefined for blank text or invalid JSON. */
export const parseJsonBody = parseJson;

/** Rethrows an abort unchanged, and anything else as a network error. */
export function toNetworkError(error: unknown, signal?: AbortSignal): never {
  if (isAbortedRequest(error, signal)) throw error;
  const message = error instanceof Error ? error.message : 'Network request failed';
  throw new KxClientError({ code: 'NETWORK_ERROR', message, cause: error });
}

export const readBodyText = (response: Response, signal?: AbortSignal): Promise<string> =>
  response.text().catch((error) => toNetworkError(error, signal));

export const readBodyBlob = (response: Response, signal?: AbortSignal): Promise<Blob> =>
  response.blob().catch((error) => toNetworkError(error, signal));
