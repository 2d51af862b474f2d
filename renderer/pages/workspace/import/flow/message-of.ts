/** The message of a caught error. It is empty when the error has none, so callers can add a fallback. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : '');
