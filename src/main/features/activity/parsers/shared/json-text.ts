import { type Fields, fieldsOf, parseJson } from '@shared/untyped-input';

/** Parses a JSON object. Returns an empty object for anything else. */
export function safeParseJsonObject(raw: unknown): Fields {
  return typeof raw === 'string' ? fieldsOf(parseJson(raw)) : {};
}

/** The arguments of a tool call come as a record or as its JSON text. */
export function parseDetailInput(rawInput: unknown): Fields {
  return typeof rawInput === 'string' ? safeParseJsonObject(rawInput) : fieldsOf(rawInput);
}
