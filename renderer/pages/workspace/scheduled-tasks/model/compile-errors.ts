import { CompileRequestError, isInvalidResponse } from '../../server-requests/compile-request-error';

/** A response doesn't belong to the request that asked for it. */
export class CompileResponseError extends Error {
  override readonly name = 'CompileResponseError';
  readonly code = 'INVALID_COMPILE_RESPONSE';
}

export class CompileConfigNotFoundError extends Error {
  override readonly name = 'CompileConfigNotFoundError';
}

/** Whether the data source has already shown this failed request to the user. */
export const isNotifiedRequestError = (error: unknown): boolean =>
  error instanceof CompileRequestError && error.isNotified;

/** Like `isNotifiedRequestError`, for errors of any class. */
export const isNotifiedError = (error: unknown): boolean =>
  error instanceof Error && 'isNotified' in error && error.isNotified === true;

export const isQuotaError = (error: unknown): boolean =>
  typeof error === 'object' &&
  error !== null &&
  'code' in error &&
  /quota|throttl|ratelimit/i.test(String(error.code));

/** Returns the message to show for a failure. An invalid response has none, so views show their own text. */
export const errorMessageOf = (error: unknown): string | undefined =>
  error instanceof Error && !isInvalidResponse(error) ? error.message : undefined;
