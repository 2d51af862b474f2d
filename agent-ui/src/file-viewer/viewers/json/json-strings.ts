/** One written character: an escape sequence or a code point. */
const SOURCE_UNIT = /\\u[\da-fA-F]{4}|\\.|./gsu;
/** The same, but an escaped surrogate pair stays together. */
const WHOLE_CHARACTER = /\\u[dD][89abAB][\da-fA-F]{2}\\u[dD][c-fC-F][\da-fA-F]{2}|\\u[\da-fA-F]{4}|\\.|./gsu;

/** Shortens a string's source text to at most `limit` code units without cutting through a character. */
export function truncateStringSource(source: string, limit: number): string {
  for (const match of source.matchAll(WHOLE_CHARACTER)) {
    if (match.index + match[0].length > limit) return source.slice(0, match.index);
  }
  return source;
}

/** Maps an offset in a string's source text to the decoded string. An offset inside an escape has no mapping. */
export function decodedOffset(source: string, offset: number): number | undefined {
  let decoded = 0;
  for (const { 0: unit, index } of source.matchAll(SOURCE_UNIT)) {
    if (index >= offset) return index === offset ? decoded : undefined;
    decoded += unit[0] === '\\' ? 1 : unit.length;
  }
  return offset === source.length ? decoded : undefined;
}
