import { isPlainObject } from '@ui-base/records/plain-object';

export function isAbortLikeError(error: unknown): boolean {
  return isPlainObject(error) && (error.name === 'AbortError' || error.code === 'ABORT_ERR');
}

/** Distinguishes an aborted request from a failed one. */
export function isAbortedRequest(error: unknown, signal?: AbortSignal): boolean {
  return signal?.aborted === true || isAbortLikeError(error);
}
