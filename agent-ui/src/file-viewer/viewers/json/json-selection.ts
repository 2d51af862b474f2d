import type { SourceRange } from '@agent-ui/text-offsets/text-index';
import { parseJson } from '@shared/untyped-input';
import type { ViewerSelection } from '../../viewer-selection';
import { type JsonRecord, rowsOf } from './json-records';
import type { JsonRow } from './json-rows';

export type JsonTarget = 'key' | 'value';
export type PathSegment = string | number;

/** Writes a path such as `a[0].x` or `["a b"]`. */
export function toLodashPath(segments: readonly PathSegment[]): string {
  return segments
    .map((segment, index) => {
      if (typeof segment === 'number' || !/^[A-Za-z_$][\w$]*$/.test(segment))
        return `[${JSON.stringify(segment)}]`;
      return index === 0 ? segment : `.${segment}`;
    })
    .join('');
}

/** A closing row stands for its opening row. */
export function entryOf(rows: readonly JsonRow[], row: JsonRow): JsonRow {
  return row.role === 'close' ? rows[row.parent]! : row;
}

/** `recordIndex` is given for JSON Lines, whose paths start with it. */
export function pathSegments(
  rows: readonly JsonRow[],
  row: JsonRow,
  recordIndex: number | undefined,
): PathSegment[] {
  const segments: PathSegment[] = [];
  for (let entry: JsonRow | undefined = entryOf(rows, row); entry; entry = rows[entry.parent]) {
    const key = entry.parent < 0 ? recordIndex : entry.key;
    if (key !== undefined) segments.push(key);
  }
  return segments.reverse();
}

/** Describes an entry, or the part `range` of its decoded string. Returns nothing if the value doesn't parse. */
export function jsonSelectionPayload(
  record: JsonRecord,
  recordIndex: number | undefined,
  entry: JsonRow,
  target: JsonTarget,
  range?: SourceRange,
): ViewerSelection['payload'] | undefined {
  const value = parseJson(record.text.slice(entry.valueOffset, entry.valueOffset + entry.valueLength));
  if (value === undefined) return undefined;
  const segments = pathSegments(rowsOf(record), entry, recordIndex);
  const common = {
    key: segments.at(-1),
    path: toLodashPath(segments),
    pathSegments: segments,
    value,
    valueType: entry.kind,
  };

  if (range && typeof value === 'string' && range.end - range.start < value.length) {
    const fragment = value.slice(range.start, range.end);
    return { type: 'json-string-fragment', target: 'value-fragment', ...common, fragment, range };
  }
  return { type: 'json-entry', target, ...common };
}
