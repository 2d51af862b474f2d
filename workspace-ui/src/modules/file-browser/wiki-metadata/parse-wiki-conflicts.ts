/*
 * Turns the conflict blocks at the end of a wiki page into typed records with their place in the
 * document. The page is split first, then the payloads are parsed as one JSON list, each record is
 * checked, and only a fully valid list is located. The repair code relies on the order of the
 * records and on their ids.
 */
import { isPlainObject, textOrNothing } from '@ui-base/records/plain-object';
import { createMatchLocator } from '@workspace-ui/components/wiki-dashboard/match-locator/create-match-locator';
import {
  CONFLICT_SEVERITIES,
  CONFLICT_STATES,
  CONFLICT_TYPES,
  type WikiConflictRecord,
} from '@workspace-ui/components/wiki-dashboard/wiki-conflict-record';
import { MANUAL_REPAIR_BASIS } from './conflict-trailer';
import { splitConflictTrailer } from './split-conflict-trailer';

export type WikiConflicts =
  | { status: 'available'; document: string; records: WikiConflictRecord[] }
  | { status: 'missing' | 'invalid' };

type UnlocatedRecord = Omit<WikiConflictRecord, 'location'>;

/** Reads the conflict records of a wiki page. One damaged record makes the whole list invalid. */
export function parseWikiConflicts(text: string): WikiConflicts {
  const { document, payloads, complete } = splitConflictTrailer(text);
  if (!payloads.length) return { status: 'missing' };
  // An unclosed last block rejects the list even if earlier blocks are sound. map also passes the
  // index, which counts across blocks: blocks of two and one records give positions 0, 1 and 2.
  const records = complete ? parsePayloads(payloads)?.map(parseRecord) : undefined;
  // Also catches a failed parse, where records is undefined. An empty list passes, so a block
  // without records is available, not invalid.
  if (!records?.every((record) => record !== undefined)) return { status: 'invalid' };
  const locate = createMatchLocator(document);
  return {
    status: 'available',
    document,
    records: records.map((record) => ({ ...record, location: locate(record.matchText) })),
  };
}

/** Whether a value is a whole number of seconds since the epoch that names a real date. */
export const isRecordTime = (value: unknown): value is number =>
  typeof value === 'number' &&
  Number.isSafeInteger(value) &&
  value >= 0 &&
  !Number.isNaN(new Date(value * 1000).getTime());

function parsePayloads(payloads: string[]): unknown[] | undefined {
  try {
    // Empty payloads are dropped because they would leave a stray comma and break the JSON.
    return JSON.parse(`[${payloads.filter(Boolean).join(',')}]`);
  } catch {
    return undefined;
  }
}

function parseRecord(stored: unknown, position: number): UnlocatedRecord | undefined {
  if (!isPlainObject(stored)) return undefined;
  const matchText = textOrNothing(stored.match_text);
  const description = textOrNothing(stored.problem_description);
  const reason = textOrNothing(stored.reason);
  const fixPlan = textOrNothing(stored.fix_plan);
  const resolutionBasis = textOrNothing(stored.resolution_basis);
  // Only the match text must be non-empty, since it is what gets located. The others may be ''.
  if (!matchText || description === undefined || reason === undefined) return undefined;
  if (fixPlan === undefined || resolutionBasis === undefined) return undefined;

  const severity = CONFLICT_SEVERITIES.find((known) => known === stored.severity);
  const state = CONFLICT_STATES.find((known) => known === stored.state);
  const beginTime = stored.begin_time;
  if (!severity || !state || !isRecordTime(beginTime)) return undefined;
  const fixTime = isRecordTime(stored.fix_time) ? stored.fix_time : null;
  // With a begin time of 100, a fixed record needs a fix time of at least 100. Any other state
  // needs a stored null, so a missing key is refused too.
  const isFixTimeValid =
    state === 'fixed' ? fixTime !== null && fixTime >= beginTime : stored.fix_time === null;
  if (!isFixTimeValid) return undefined;

  // The id contains the position, so it goes stale when records shift, and a repair then finds no
  // match. An unknown conflict type is tolerated and left undefined.
  return {
    id: JSON.stringify([position, beginTime, matchText]),
    matchText,
    description,
    reason,
    severity,
    state,
    beginTime,
    fixTime,
    fixPlan,
    resolutionBasis,
    conflictType: CONFLICT_TYPES.find((known) => known === stored.conflict_type),
    resolvedBy: textOrNothing(stored.resolved_by)?.trim() || undefined,
    resolutionSource: state === 'fixed' ? resolutionSourceOf(resolutionBasis.trim()) : undefined,
  };
}

/**
 * Only the exact manual marker counts as manual, and any other non-empty basis is automatic.
 */
function resolutionSourceOf(basis: string): WikiConflictRecord['resolutionSource'] {
  if (!basis) return undefined;
  return basis === MANUAL_REPAIR_BASIS ? 'manual' : 'automatic';
}
