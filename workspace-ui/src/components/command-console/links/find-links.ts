import { validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import type { UriRange } from '../command-list-entry';

/** Punctuation ends a URI in `prose` but not in `literal`. `json` also links whole values of URI fields. */
export type LinkMode = 'prose' | 'literal' | 'json';

const LITERAL = /(?:halvet|https?):\/\/[^\s"'<>`]+/gi;
const JSON_FIELD = /^([ \t]*"(?:[^"\n]*_)?uri":[ \t]*")(halvet:\/\/(?:\\.|[^"\\\r\n])*)"/;
const PATTERNS: Record<LinkMode, RegExp> = {
  prose: /(?:halvet|https?):\/\/[^\s,，。；;、"'<>()[\]]+/gi,
  literal: LITERAL,
  json: new RegExp(`${JSON_FIELD.source}|${LITERAL.source}`, 'gim'),
};
const SENTENCE_END = /[.!?；;:：！？]+$/;

export function findLinks(text: string, mode: LinkMode): UriRange[] {
  return [...text.matchAll(PATTERNS[mode])].map(({ 0: whole, 1: key, 2: value, index }) => {
    if (key && value) {
      const start = index + key.length;
      return { start, end: start + value.length, uri: String(parseJsonBody(`"${value}"`) ?? value) };
    }
    const uri = mode === 'prose' ? whole.replace(SENTENCE_END, '') : whole;
    return { start: index, end: index + uri.length, uri };
  });
}

export const findUrisInText = (text: string): string[] =>
  findLinks(text, 'prose').flatMap(({ uri }) => validResourceUri(uri) ?? []);

export const isHalvetUri = (text: string): boolean => /^halvet:\/\//i.test(text);

/** Whether a field with this name holds exactly one URI. */
export const isUriField = (name: string): boolean => /(^|_)uri$/i.test(name);
