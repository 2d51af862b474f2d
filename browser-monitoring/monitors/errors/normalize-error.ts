export interface NormalizedError {
  name?: string;
  message: string;
  stack?: string;
  filename?: string;
  lineno?: string;
  colno?: string;
}

/** Describes what was thrown, or the event that carries it. Returns undefined when there is nothing to say. */
export function normalizeError(thrown: unknown): NormalizedError | undefined {
  if (thrown instanceof ErrorEvent) {
    const error = normalizeError(thrown.error ?? thrown.message);
    return (
      error && {
        filename: thrown.filename,
        lineno: String(thrown.lineno),
        colno: String(thrown.colno),
        ...error,
      }
    );
  }
  if (thrown instanceof Event && 'reason' in thrown) {
    const error = normalizeError(thrown.reason);
    return error && { name: 'UnhandledRejection', ...error };
  }
  if (thrown instanceof Error || thrown instanceof DOMException) {
    return { name: thrown.name, message: thrown.message, stack: thrown.stack };
  }
  if (!thrown) return undefined;
  // The members of any other object may be a key or a conversation, so only its kind is named.
  return { message: typeof thrown === 'object' ? Object.prototype.toString.call(thrown) : String(thrown) };
}
