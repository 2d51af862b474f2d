/*
 * Condenses a turn's `memory.attached` activities into one record of what was put before the
 * model. `readMemoryAttachments` parses the matching rows once, then merges them field by field
 * with a different rule for each: the first sender named, the largest file counts, the last
 * recognised recall status, and all hits and summaries joined. With no matching row the result is
 * still complete, with empty texts and lists, zero counts and the status `off`.
 */
import type { HollowmereTurnInfo } from '@shared/hollowmere';
import type { RecalledMemoryItem } from '@shared/memories';
import { type Fields, fieldsOf, numberField, textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import { withoutRepeatedUris } from '../parsers/shared/memory-uris';
import type { HarnessActivityRow } from './bundle';
import { uriTitleAndDir } from './tools/tool-output';

/** The preferences and memories that the daemon attached to a message before the model saw it. */
export interface MemoryAttachments
  extends Pick<HollowmereTurnInfo, 'ownerPrefFiles' | 'senderPrefFiles' | 'autoRecallStatus'> {
  from: string;
  recalledItems: RecalledMemoryItem[];
  summary: string;
}

const RECALL_STATUSES = ['off', 'hits', 'none', 'timeout', 'failed'] as const;

export function readMemoryAttachments(activities: readonly HarnessActivityRow[]): MemoryAttachments {
  const rows = activities.filter(({ kind }) => kind === 'memory.attached');
  const details = rows.map(({ detail_json }) => safeParseJsonObject(detail_json));
  // Takes the maximum and does not add up, so rows that report 2 and 3 files give 3. The leading 0
  // keeps an empty list from giving -Infinity.
  const most = (name: string) => Math.max(0, ...details.map((detail) => numberField(detail, name) ?? 0));
  const hits = details.flatMap((detail) => (Array.isArray(detail.hits) ? detail.hits : []));
  return {
    from: details.map((detail) => textField(detail, 'from')?.trim()).find(Boolean) ?? '',
    ownerPrefFiles: most('ownerFiles'),
    senderPrefFiles: most('senderFiles'),
    autoRecallStatus: details.map(recallStatusOf).findLast((status) => status !== undefined) ?? 'off',
    recalledItems: withoutRepeatedUris(hits.map(recalledItem).filter(({ uri }) => uri)),
    summary: rows
      .map(({ summary }) => summary)
      .filter(Boolean)
      .join(' · '),
  };
}

/**
 * An unlisted value gives undefined, so it can't displace a status that another row reported.
 */
function recallStatusOf({ search }: Fields) {
  return RECALL_STATUSES.find((status) => status === search);
}

/**
 * A hit without a URI gets an empty one here, by which the caller then drops it. A score of 0 is
 * kept, and only a missing one becomes null.
 */
function recalledItem(hit: unknown): RecalledMemoryItem {
  const fields = fieldsOf(hit);
  const uri = textField(fields, 'uri') ?? '';
  return {
    uri,
    ...uriTitleAndDir(uri),
    memoryType: textField(fields, 'category') || 'memory',
    score: numberField(fields, 'score') ?? null,
    detailTier: 'uri',
    content: '',
  };
}
