import { type Fields, isRecord, parseJson } from '@shared/untyped-input';
import { LOG_CUT_LINE } from '../session-parse-input';

/** Yielded between records where the middle of the log was left out. */
export const LOG_CUT = Symbol('log cut');

export type LogRow = Fields | typeof LOG_CUT;

/** Yields the records of a JSON Lines text in order, skipping malformed lines. */
export function* logRecords(jsonlText: string): Generator<LogRow> {
  let start = 0;
  while (start < jsonlText.length) {
    const lineFeed = jsonlText.indexOf('\n', start);
    const end = lineFeed < 0 ? jsonlText.length : lineFeed;
    const line = jsonlText.slice(start, end).trim();
    start = end + 1;
    // A failing parse is a hundred times as slow as a good one, and only an object can be a record.
    if (line.startsWith('{') && line.endsWith('}')) {
      const record = parseRecord(line);
      if (record) yield record;
    } else if (line === LOG_CUT_LINE) {
      yield LOG_CUT;
    }
  }
}

function parseRecord(line: string): Fields | null {
  const value = parseJson(line);
  return isRecord(value) ? value : null;
}
