export type Separator = ',' | ';' | '\t';

/**
 * Reads the records of CSV or TSV text. With `isCutOff`, a last record without a line break is dropped,
 * because the file goes on there.
 */
export function* delimitedRecords(
  text: string,
  separator: Separator,
  isCutOff: boolean,
): Generator<string[]> {
  const plainText = new RegExp(`[^${separator}\\r\\n]*`, 'y');
  let fields: string[] = [];
  let offset = 0;
  while (offset < text.length) {
    const quoteEnd = text[offset] === '"' ? closingQuote(text, offset) : undefined;
    const quoted = quoteEnd === undefined ? '' : text.slice(offset + 1, quoteEnd).replaceAll('""', '"');
    plainText.lastIndex = quoteEnd === undefined ? offset : Math.min(quoteEnd + 1, text.length);
    fields.push(quoted + plainText.exec(text)![0]);

    const end = plainText.lastIndex;
    offset = end + (text.startsWith('\r\n', end) ? 2 : 1);
    if (text[end] === '\r' || text[end] === '\n') {
      yield fields;
      fields = [];
    }
  }
  if (fields.length > 0 && !isCutOff) yield fields;
}

/** A field that is never closed runs to the end of the text. */
function closingQuote(text: string, opening: number): number {
  let quote = text.indexOf('"', opening + 1);
  while (quote >= 0 && text[quote + 1] === '"') quote = text.indexOf('"', quote + 2);
  return quote < 0 ? text.length : quote;
}
