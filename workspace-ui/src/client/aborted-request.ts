import { isPlainObject } from '@ui-base/records/plain-object';

export function isAbortLikeError(error: unknown): boolean {
  return isPlainObject(error) && (error.name === 'AbortError' || error.code === 'ABORT_ERR');
}

/** Tells a request that someone gave up from one that failed. */
export function isAbortedRequest(error: unknown, signal?: AbortSignal): boolean {
  return signal?.aborted === true || isAbortLikeError(error);
}
