// Splits after each line terminator, treating CRLF as one.
const LINE_ENDS = /(?<=[\n\v\f\x1c-\x1e\x85\u2028\u2029]|\r(?!\n))/;

export function splitLines(text: string): string[] {
  return text === '' ? [] : text.split(LINE_ENDS);
}
