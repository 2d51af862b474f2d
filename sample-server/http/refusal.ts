/** The error for a rejected request, with the code that clients check. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly details?: unknown,
  ) {
    super(message);
  }
}

/**
 * These helpers only build the error; the caller has to throw it.
 */
export const invalid = (message: string) => new Refusal(400, 'INVALID_ARGUMENT', message);
/**
 * `what` opens the sentence, so `missing('x')` reads "x does not exist". `details` can carry extra
 * data for the client.
 */
export const missing = (what: string, details?: unknown) =>
  new Refusal(404, 'NOT_FOUND', `${what} does not exist`, details);
export const forbidden = (message: string) => new Refusal(403, 'PERMISSION_DENIED', message);
export const taken = (what: string) => new Refusal(409, 'ALREADY_EXISTS', `${what} exists already`);
