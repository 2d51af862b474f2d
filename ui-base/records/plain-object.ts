import { isRecord } from '@shared/untyped-input';

export type PlainObject = Record<string, unknown>;

export const isPlainObject = isRecord;

/** Returns the value if it is a plain object, or else an empty one. */
export const recordOrEmpty = (value: unknown): PlainObject => (isPlainObject(value) ? value : {});

/** Returns the value if it is a string, or else undefined. */
export const textOrNothing = (value: unknown): string | undefined =>
  typeof value === 'string' ? value : undefined;

export const textOrEmpty = (value: unknown): string => textOrNothing(value) ?? '';

export const isFilledText = (value: unknown): value is string => textOrEmpty(value).trim() !== '';

export const numberOrNothing = (value: unknown): number | undefined =>
  typeof value === 'number' ? value : undefined;
