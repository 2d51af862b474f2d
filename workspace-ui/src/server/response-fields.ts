import { textsIn } from '@shared/untyped-input';
import {
  isPlainObject,
  numberOrNothing,
  type PlainObject,
  textOrNothing,
} from '@ui-base/records/plain-object';
import { invalidResponse } from '@workspace-ui/client/kx-client-error';
import { translate } from '@workspace-ui/i18n/translate';

export const textOrNull = (value: unknown): string | null => textOrNothing(value) ?? null;

/** Returns the trimmed text, or undefined if it is blank or no text. */
export const filledText = (value: unknown): string | undefined => textOrNothing(value)?.trim() || undefined;

export const numberOrNull = (value: unknown): number | null => numberOrNothing(value) ?? null;
export const recordOrNull = (value: unknown): PlainObject | null => (isPlainObject(value) ? value : null);

export const textsOrNull = (value: unknown): string[] | null =>
  Array.isArray(value) ? textsIn(value) : null;

/** Throws unless the value is an object. `subject` names it in the error. */
export function requireRecord(value: unknown, subject: string): PlainObject {
  if (isPlainObject(value)) return value;
  throw missing(subject);
}

/** Throws unless the value is a list: a response without one must not read as "there are none". */
export function requireList(value: unknown, subject: string): unknown[] {
  if (Array.isArray(value)) return value;
  throw missing(subject);
}

export function requireText(value: unknown, subject: string): string {
  if (typeof value === 'string') return value;
  throw missing(subject);
}

export const missing = (subject: string) =>
  invalidResponse(translate('request_error_missing', '服务器没有返回所需的内容'), { details: subject });
