export type PlainObject = Record<string, unknown>;

export function isPlainObject(value: unknown): value is PlainObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Returns the value if it is a plain object, or else an empty one. */
export const recordOrEmpty = (value: unknown): PlainObject => (isPlainObject(value) ? value : {});

/** Returns the value if it is a string, or else undefined. */
export const textOrNothing = (value: unknown): string | undefined =>
  typeof value === 'string' ? value : undefined;
