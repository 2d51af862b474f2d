/*
 * Passes a failure's raw diagnostics through the host's transform, copies the result through JSON
 * and keeps just five known fields, within byte limits. An exception on the way, from the
 * transform or from the copy, gives undefined instead of reaching the caller.
 */
import { type PlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import type { MonitoringOptions, RawDiagnostics } from './telemetry';

const MAX_BODY_BYTES = 4096;
const MAX_TEXTS_BYTES = 16_384;

/** Applies the host's transform to a failure's diagnostics, and limits the result's size. */
export function sanitizeDiagnostics(
  { transform }: NonNullable<MonitoringOptions['diagnostics']>,
  raw: RawDiagnostics,
): PlainObject | undefined {
  try {
    const transformed = transform(raw);
    if (transformed instanceof Promise) {
      // Async transforms aren't supported: drop the result and ignore its rejection.
      transformed.catch(() => {});
      return undefined;
    }
    // A transform that returns undefined ends in the catch below, since `JSON.parse` can't read
    // what `JSON.stringify` gives for it.
    const { requestBody, responseBody, message, stack, componentStack } = recordOrEmpty(copyOf(transformed));
    const texts = Object.entries({ message, stack, componentStack }).filter(
      ([, text]) => typeof text === 'string',
    );
    // A group over its limit is dropped whole, not cut. The three texts share one limit, so a very
    // long stack removes the message too.
    return {
      ...withinLimit({ requestBody }, requestBody, MAX_BODY_BYTES),
      ...withinLimit({ responseBody }, responseBody, MAX_BODY_BYTES),
      ...withinLimit(Object.fromEntries(texts), Object.fromEntries(texts), MAX_TEXTS_BYTES),
    };
  } catch {
    return undefined;
  }
}

export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value));

const withinLimit = (fields: PlainObject, measured: unknown, limit: number): PlainObject =>
  measured !== undefined && utf8ByteLength(JSON.stringify(measured)) <= limit ? fields : {};

const utf8ByteLength = (text: string): number => new TextEncoder().encode(text).length;
