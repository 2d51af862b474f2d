import { ConflictRepairError } from './conflict-repair-error';
import { BODY_SEPARATOR, MANUAL_REPAIR_BASIS } from './conflict-trailer';
import { isRecordTime, parseWikiConflicts } from './parse-wiki-conflicts';
import { recordValueRanges, type ValueRanges } from './record-value-ranges';
import { splitConflictTrailer } from './split-conflict-trailer';

// An instruction to the server's compile task, not an interface text.
const MANUAL_REPAIR_PLAN = '用户手动解决内容冲突，修正后的内容如正文所示，后续更新的时候不能修改这部分内容';

/**
 * Returns the text to store for a manual repair: the draft, followed by the trailer of `source` in which
 * only four values of the chosen record have changed. Throws `ConflictRepairError`.
 */
export function markConflictFixed(
  source: string,
  draft: string,
  recordId: string,
  now = Math.floor(Date.now() / 1000),
): string {
  const conflicts = parseWikiConflicts(source);
  const { document, payloads, blocks } = splitConflictTrailer(source);
  const hasRepeatedBlock = new Set(payloads).size < payloads.length;
  if (conflicts.status !== 'available' || hasRepeatedBlock || splitConflictTrailer(draft).blocks.length) {
    throw new ConflictRepairError('metadata-invalid');
  }
  const position = conflicts.records.findIndex(({ id }) => id === recordId);
  const record = conflicts.records[position];
  if (record?.state !== 'unfixed') throw new ConflictRepairError('record-mismatch');
  if (withoutWhitespace(document) === withoutWhitespace(draft))
    throw new ConflictRepairError('body-unchanged');
  if (!isRecordTime(now) || now < record.beginTime) throw new ConflictRepairError('time-invalid');

  const stored = blocks.flatMap(recordValueRanges);
  if (stored.length !== conflicts.records.length) throw new ConflictRepairError('metadata-invalid');
  const repaired = replaceValues(source, stored[position]!, {
    state: 'fixed',
    fix_time: now,
    resolution_basis: MANUAL_REPAIR_BASIS,
    fix_plan: MANUAL_REPAIR_PLAN,
  });
  return attachTrailer(draft, repaired.slice(document.length));
}

/** Joins a document and its trailer, with a separator only when the document would swallow the blocks. */
function attachTrailer(document: string, trailerText: string): string {
  if (!trailerText) return document;
  const withoutLeading = trailerText.startsWith(BODY_SEPARATOR)
    ? trailerText.slice(BODY_SEPARATOR.length).trimStart()
    : trailerText;
  const trailer = withoutLeading.replaceAll(BODY_SEPARATOR, '');
  const split = splitConflictTrailer(document + trailer);
  const readsBack = split.complete && split.payloads.length > 0 && split.document === document;
  return readsBack ? document + trailer : `${document}${BODY_SEPARATOR}\n${trailer}`;
}

const withoutWhitespace = (text: string) => text.replace(/\s/g, '');

function replaceValues(source: string, ranges: ValueRanges, values: Record<string, unknown>): string {
  const edits = Object.entries(values).map(([key, value]) => {
    const range = ranges.get(key);
    if (!range) throw new ConflictRepairError('metadata-invalid');
    return { ...range, json: JSON.stringify(value) };
  });
  // From the end, so that the earlier offsets stay valid.
  return edits
    .sort((a, b) => b.start - a.start)
    .reduce((text, { start, end, json }) => text.slice(0, start) + json + text.slice(end), source);
}
