import { findAddresses } from '@ui-base/resource-uri/find-addresses';
import { validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import type { UriRange } from '../command-list-entry';

/**
 * Punctuation ends a URI in `prose`, but not in `literal`, for values and commands as they were typed. `json`
 * also links whole values of URI fields.
 */
export type LinkMode = 'prose' | 'literal' | 'json';

const LITERAL = /(?:halvet|https?):\/\/[^\s"'<>`]+/gi;
const JSON_FIELD = /^([ \t]*"(?:[^"\n]*_)?uri":[ \t]*")(halvet:\/\/(?:\\.|[^"\\\r\n])*)"/;
const JSON_OR_LITERAL = new RegExp(`${JSON_FIELD.source}|${LITERAL.source}`, 'gim');

export function findLinks(text: string, mode: LinkMode): UriRange[] {
  if (mode === 'prose') return findAddresses(text);
  return [...text.matchAll(mode === 'json' ? JSON_OR_LITERAL : LITERAL)].map((match) => {
    const { 0: uri, 1: key, 2: value, index } = match;
    if (!key || !value) return { start: index, end: index + uri.length, uri };
    const start = index + key.length;
    return { start, end: start + value.length, uri: String(parseJsonBody(`"${value}"`) ?? value) };
  });
}

export const findUrisInText = (text: string): string[] =>
  findLinks(text, 'prose').flatMap(({ uri }) => validResourceUri(uri) ?? []);

/** Whether a field with this name holds exactly one URI. */
export const isUriField = (name: string): boolean => /(^|_)uri$/i.test(name);
