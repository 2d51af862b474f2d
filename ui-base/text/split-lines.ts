const LINE_END = /\r\n|[\n\v\f\r\x1c-\x1e\x85\u2028\u2029]/g;

/** Splits a text into lines as the server counts them. Each line keeps its terminator. */
export function splitLines(text: string): string[] {
  const lines: string[] = [];
  let start = 0;
  for (const end of lineOffsets(text)) {
    lines.push(text.slice(start, end));
    start = end;
  }
  return lines;
}

/** Yields the offset behind each line, in the server's count of lines. */
export function* lineOffsets(text: string): Generator<number> {
  let end = 0;
  for (const match of text.matchAll(LINE_END)) {
    end = match.index + match[0].length;
    yield end;
  }
  if (end < text.length) yield text.length;
}

/** Turns CR LF and lone CRs into LF, as an editor holds them. */
export const normalizeLineBreaks = (text: string): string => text.replace(/\r\n?/g, '\n');

/** Returns a line of `splitLines` without its terminator. */
export const withoutLineEnd = (line: string): string => line.replace(LINE_END, '');
