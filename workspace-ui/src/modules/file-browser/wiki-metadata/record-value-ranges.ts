import type { SourceRange } from '@workspace-ui/components/wiki-dashboard/match-locator/markdown-body';
import { ConflictRepairError } from './conflict-repair-error';
import type { ConflictBlock } from './conflict-trailer';

/** Where the value of each key of a record stands in the file. */
export type ValueRanges = Map<string, SourceRange>;

const JSON_TOKEN = /"(?:[^"\\]|\\.)*"|[{}[\]:,]|[^\s"{}[\]:,]+/g;

/** Locates the values of a block's records, so that one can be changed without rewriting the JSON around it. */
export function recordValueRanges({ text, start: blockStart }: ConflictBlock): ValueRanges[] {
  const records: ValueRanges[] = [];
  let depth = 0;
  let key: string | undefined;
  let value: SourceRange | undefined;

  for (const { 0: token, index } of text.matchAll(JSON_TOKEN)) {
    const start = blockStart + index;
    if (depth === 0) {
      if (token === '{') records.push(new Map());
      else if (token !== ',') throw new ConflictRepairError('metadata-invalid');
    } else if (depth === 1 && (token === ',' || token === '}')) {
      key = undefined;
      value = undefined;
    } else if (key === undefined) {
      key = JSON.parse(token) as string;
      // With a repeated key, readers may disagree about which value holds.
      if (records.at(-1)!.has(key)) throw new ConflictRepairError('metadata-invalid');
    } else if (value || token !== ':') {
      value = { start: value?.start ?? start, end: start + token.length };
      records.at(-1)!.set(key, value);
    }
    if (token === '{' || token === '[') depth++;
    if (token === '}' || token === ']') depth--;
  }
  if (depth !== 0) throw new ConflictRepairError('metadata-invalid');
  return records;
}
