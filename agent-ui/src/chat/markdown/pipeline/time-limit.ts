import type { Construct, Extension } from 'micromark-util-types';

/** Half of what the application's window may be silent. An ordinary text takes a small part of it. */
export const PARSE_LIMIT_MS = 5000;

/** The characters at which the parser's work can grow with everything before them: brackets, code, lists, quotes. */
const COSTLY = ['[', ']', '`', '*', '_', '-', '+', '>', '<'].map((character) => character.charCodeAt(0));

/**
 * Makes the parser throw a `RangeError` once it has worked for too long. It can't be interrupted from outside, and
 * some texts take it minutes: thousands of nested brackets or lists, or of links in one paragraph.
 */
export function timeLimit(limitMs: number): Extension {
  const end = performance.now() + limitMs;
  const check: Construct = {
    name: 'timeLimit',
    // Text is not to be split here for the check alone.
    previous: () => false,
    tokenize: (_effects, _ok, nok) => (code) => {
      if (performance.now() > end) throw new RangeError('The text takes too long to parse');
      return nok(code);
    },
  };
  const checks = Object.fromEntries(COSTLY.map((code) => [code, check]));
  return { document: checks, text: checks };
}
