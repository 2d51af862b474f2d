import { wait } from '@shared/wait';
import { createMatcher } from '../../annotations/find-matches';
import { buildJsonRows, type JsonRow, JsonRowBuilder } from './json-rows';

/** A whole JSON file, or one line of a JSON Lines file. */
export interface JsonRecord {
  text: string;
  line: number;
  rows?: JsonRow[];
}

export interface JsonHit {
  recordIndex: number;
  nodeId: number;
}

const MAX_HITS = 10_000;
const SLICE_MS = 10;

/** The rows of a line are built when it is first shown or searched. */
export function splitJsonLines(text: string): JsonRecord[] {
  return text.split('\n').flatMap((line, index) => (line.trim() ? { text: line, line: index + 1 } : []));
}

export function rowsOf(record: JsonRecord): JsonRow[] {
  record.rows ??= buildJsonRows(record.text, record.line - 1);
  return record.rows;
}

/**
 * Builds the rows of a whole document, yielding to the page between slices. A long document reaches
 * `onRecord` twice: its first rows at once, so that there is something to read, and then all of them.
 */
export async function buildJsonDocument(
  text: string,
  signal: AbortSignal,
  onRecord: (record: JsonRecord) => void,
): Promise<void> {
  const builder = new JsonRowBuilder(text);
  let isComplete = builder.step();
  if (!isComplete) onRecord({ text, line: 1, rows: [...builder.rows] });
  while (!isComplete) {
    await wait();
    if (signal.aborted) return;
    const sliceEnd = performance.now() + SLICE_MS;
    while (!isComplete && performance.now() < sliceEnd) isComplete = builder.step();
  }
  onRecord({ text, line: 1, rows: builder.rows });
}

/** Finds the rows whose key or value, as written, contains the query. */
export function findJsonHits(records: readonly JsonRecord[], query: string): JsonHit[] {
  const hits: JsonHit[] = [];
  if (!query) return hits;
  const findIn = createMatcher(query);
  const contains = (text = '') => findIn(text).length > 0;
  for (const [recordIndex, record] of records.entries()) {
    if (!record.rows && !contains(record.text)) continue;
    for (const { id, keyPreview, valuePreview } of rowsOf(record)) {
      if (contains(keyPreview) || contains(valuePreview)) hits.push({ recordIndex, nodeId: id });
      if (hits.length === MAX_HITS) return hits;
    }
  }
  return hits;
}
