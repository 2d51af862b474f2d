export type PlainObject = Record<string, unknown>;

export function isPlainObject(value: unknown): value is PlainObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** For answers whose fields may all be missing. */
export const recordOrEmpty = (value: unknown): PlainObject => (isPlainObject(value) ? value : {});

/** A field that may only be a text. */
export const textOrNothing = (value: unknown): string | undefined =>
  typeof value === 'string' ? value : undefined;
