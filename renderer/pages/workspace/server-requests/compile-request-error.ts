import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';

interface RequestErrorFacts {
  code?: string;
  /** The HTTP status, which is 200 for a refusal inside a successful response. */
  status?: number;
  details?: unknown;
  /** The user has been told already, so views show no message of their own. */
  isNotified?: boolean;
}

/** A failed request of the task center, the scheduled tasks or the import. */
export class CompileRequestError extends Error {
  override readonly name = 'CompileRequestError';
  readonly code?: string;
  readonly status?: number;
  readonly details?: unknown;
  readonly isNotified: boolean;

  constructor(message: string, { code, status, details, isNotified = false }: RequestErrorFacts = {}) {
    super(message);
    this.code = code;
    this.status = status;
    this.details = details;
    this.isNotified = isNotified;
  }
}

export const isNotFoundError = (error: unknown): error is CompileRequestError =>
  error instanceof CompileRequestError && (error.status === 404 || error.code === 'NOT_FOUND');

const INVALID_RESPONSE = 'INVALID_RESPONSE';

/** Builds the error for a response that lacks what was asked for. The message isn't translated. */
export const invalidResponse = (message: string) =>
  new CompileRequestError(message, { code: INVALID_RESPONSE });

export const isInvalidResponse = (error: unknown): boolean =>
  error instanceof CompileRequestError && error.code === INVALID_RESPONSE;

/** Builds the error for a refusal, in the server's own words where the body has some. */
export function httpErrorFromBody(bodyText: string, status: number, statusText: string): CompileRequestError {
  const json = parseJsonBody(bodyText);
  const body = recordOrEmpty(json);
  const error = recordOrEmpty(body.error);
  const gateway = recordOrEmpty(recordOrEmpty(body.ResponseMetadata).Error);
  const message =
    json === undefined
      ? bodyText.trim()
      : firstText(error.message, body.message, body.detail, gateway.Message);
  return new CompileRequestError(message || statusText || `HTTP ${status}`, {
    code: firstText(error.code, body.code, gateway.Code) ?? `HTTP_${status}`,
    status,
    details: error.details,
  });
}

const firstText = (...values: unknown[]) => values.map(textOrNothing).find(Boolean);
