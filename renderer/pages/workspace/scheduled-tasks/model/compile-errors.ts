import { INVALID_RESPONSE } from '@shared/server-envelope';

interface RequestErrorFacts {
  code?: string;
  /** The HTTP status, which is 200 for a refusal inside a successful response. */
  status?: number;
  details?: unknown;
  cause?: unknown;
  /** The user has been told already, so views show no message of their own. */
  isNotified?: boolean;
}

/** A failed request of the scheduled tasks. */
export class CompileRequestError extends Error {
  override readonly name = 'CompileRequestError';
  readonly code?: string;
  readonly status?: number;
  readonly details?: unknown;
  readonly isNotified: boolean;

  constructor(message: string, { code, status, details, cause, isNotified = false }: RequestErrorFacts = {}) {
    super(message, { cause });
    this.code = code;
    this.status = status;
    this.details = details;
    this.isNotified = isNotified;
  }
}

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
  error instanceof Error && !('code' in error && error.code === INVALID_RESPONSE) ? error.message : undefined;
