import { isPlainObject } from '@ui-base/records/plain-object';

/**
 * Abort with this reason to end a write on its way to the server, because a newer one replaces it. Any other abort
 * only ends the wait for it.
 */
export const REPLACED_WRITE = new DOMException('A newer write replaces this one', 'AbortError');

export function isAbortLikeError(error: unknown): boolean {
  return isPlainObject(error) && (error.name === 'AbortError' || error.code === 'ABORT_ERR');
}

/** Distinguishes an aborted request from a failed one. */
export function isAbortedRequest(error: unknown, signal?: AbortSignal): boolean {
  return signal?.aborted === true || isAbortLikeError(error);
}
