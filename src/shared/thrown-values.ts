/** Returns an error's message, or the text form of anything else that was thrown. */
export const thrownMessage = (error: unknown): string =>
  error instanceof Error ? error.message : String(error);

export const toError = (error: unknown): Error => (error instanceof Error ? error : new Error(String(error)));

export const isAbortError = (error: unknown): boolean =>
  (error as Error | null | undefined)?.name === 'AbortError';
