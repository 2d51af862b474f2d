/*
 * Checks an argument's text against its spec and converts it. Choices and pattern are tested
 * first, on the raw text. List kinds then merge with what is stored, and other kinds go through
 * `readSingleValue`. The small readers throw a `CommandError` on bad input, and integers pass
 * through `readNumber` for their range.
 */
import { isPlainObject } from '@ui-base/records/plain-object';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import type { ArgumentSpec } from './argument-spec';
import { CommandError } from './command-error';

/** Converts an argument's text to the value to store. Lists merge with `previous`; other kinds refuse a repeat. */
export function validateArgumentValue(
  spec: ArgumentSpec,
  text: string,
  previous: unknown,
  written: string,
): unknown {
  // The comparison with `false` matters: a spec without choices or pattern yields `undefined` here
  // and has to pass.
  if (spec.choices?.includes(text) === false || spec.pattern?.test(text) === false) throw invalid(spec, text);
  if (spec.kind === 'uri-list') return merge(previous, readUris(spec, text));
  if (spec.kind === 'integer-list') return merge(previous, readIntegers(spec, text));
  if (spec.kind === 'uri-or-list') {
    const uris = merge(previous, readUris(spec, text));
    // A single URI is stored as a bare string, which `merge` accepts as `previous` next time.
    // Repeating the same URI therefore still gives a string.
    return uris.length === 1 ? uris[0] : uris;
  }
  // Tests for `undefined` because a stored `false`, 0 or empty string is an earlier value too.
  if (previous !== undefined) throw new CommandError('duplicateArgument', written);
  return readSingleValue(spec, text);
}

export const isBooleanText = (text: string): boolean => /^(true|false)$/i.test(text);

const invalid = ({ name }: ArgumentSpec, text: string) =>
  new CommandError('invalidArgument', `${name}: ${text}`);

const merge = (previous: unknown, items: readonly unknown[]) => [...new Set([previous ?? [], items].flat())];

function readSingleValue(spec: ArgumentSpec, text: string): unknown {
  switch (spec.kind) {
    case 'uri':
      return readUri(spec, text);
    case 'integer':
      return readInteger(spec, text);
    case 'number':
      return readNumber(spec, text);
    case 'boolean':
      if (!isBooleanText(text)) throw invalid(spec, text);
      return text.toLowerCase() === 'true';
    case 'boolean-or-json':
      return isBooleanText(text) ? text.toLowerCase() === 'true' : readObject(spec, text);
    case 'json-object':
      return readObject(spec, text);
    case 'json-array': {
      const list = parseJsonBody(text);
      if (!Array.isArray(list)) throw new CommandError('invalidArgument', spec.name);
      return list;
    }
    default:
      return text;
  }
}

const readUris = (spec: ArgumentSpec, text: string) =>
  text.split(',').map((item) => readUri(spec, item.trim()));

/**
 * The bare root is refused only in a `uri-list`. An empty item, as after a trailing comma, is
 * refused for every kind.
 */
function readUri({ kind }: ArgumentSpec, text: string): string {
  const isRefusedRoot = kind === 'uri-list' && text === ROOT_URI;
  if (!text.startsWith(ROOT_URI) || isRefusedRoot) throw new CommandError('expectedUri', text);
  return text;
}

function readIntegers(spec: ArgumentSpec, text: string): number[] {
  // `[0,2]` is read as JSON and `0,2` is split, with the same result. Each item becomes text
  // again, so a JSON `1.5` fails the integer test.
  const items = text.trimStart().startsWith('[') ? parseJsonBody(text) : text.split(',');
  const isScalar = (item: unknown) => typeof item === 'string' || typeof item === 'number';
  if (!Array.isArray(items) || !items.every(isScalar)) throw invalid(spec, text);
  return items.map((item) => readInteger(spec, String(item).trim()));
}

function readInteger(spec: ArgumentSpec, text: string): number {
  // `Number` alone would also accept forms such as `1e3`, and would round integers beyond the safe
  // range.
  if (!/^[+-]?\d+$/.test(text) || !Number.isSafeInteger(Number(text))) throw invalid(spec, text);
  // The spread comes second so that the spec's own `min` replaces the 0.
  return readNumber({ min: 0, ...spec }, text);
}

function readNumber(spec: ArgumentSpec, text: string): number {
  const { min = -Infinity, max = Infinity } = spec;
  const number = Number(text);
  // Blank text needs its own test because `Number` turns it into 0.
  if (!text.trim() || !Number.isFinite(number) || number < min || number > max) throw invalid(spec, text);
  return number;
}

function readObject(spec: ArgumentSpec, text: string): unknown {
  const object = parseJsonBody(text);
  if (!isPlainObject(object)) throw invalid(spec, text);
  return object;
}
