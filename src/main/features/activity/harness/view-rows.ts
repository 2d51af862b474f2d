import { columnsOf } from '@main/shared/read-database';
import type { Database } from '@shared/load-sqlite';
import { textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import {
  type HarnessActivityRow,
  type HollowmereSessionBundle,
  type KxSessionSyncRow,
  MAX_TURNS_PER_VIEW,
  readActivityRow,
  readChatSourceRow,
  readJournalRow,
  readSyncRow,
} from './bundle';
import { COUNTED_STATUSES } from './exchanges';
import type { HollowmereDbRef } from './session-ref';

export const COUNTED = `status IN ('${COUNTED_STATUSES.join("', '")}')`;

const MAX_AVAILABLE_EPOCHS = 12;

const JOURNAL_COLUMNS =
  'seq epoch kind status at_ms inbound_seq chat_id thread_id message_id actor text detail_json';
const ACTIVITY_COLUMNS = 'id kind title summary inbound_seq status detail_json occurred_at_ms';
const CHAT_SOURCE_COLUMNS = 'chat_id chat_type name source_ref';
const SYNC_COLUMNS = 'epoch session_id uri synced_seq finalized_seq archived_seq archived_at_ms';

const ACTIVITY_KINDS = [
  'memory.attached',
  'agent.turn_started',
  'agent.steered',
  'agent.tool_called',
  'agent.tool_completed',
  'agent.tool',
  'delivery.silent',
  'task.created',
];

// A call may complete after its message's rows. This many further ids are searched for the completion.
const COMPLETION_WINDOW_IDS = 120;
const MAX_COMPLETIONS = 400;

/** Reads all rows of one view. Returns undefined if it has no messages. */
export function readView(
  database: Database,
  path: string,
  { instanceName, viewMode, target }: HollowmereDbRef,
): HollowmereSessionBundle | undefined {
  const isChat = viewMode === 'chat';
  const inView = `${COUNTED} AND ${isChat ? 'chat_id' : 'epoch'} = ?`;
  const value = isChat ? target : Number.parseInt(target, 10);
  const readJournal = (condition: string, ...parameters: number[]) =>
    selectRows(database, JOURNAL_COLUMNS, `cognition_journal WHERE ${inView} AND ${condition}`, [
      value,
      ...parameters,
    ]).map(readJournalRow);

  const inbound = readJournal(`kind = 'inbound' ORDER BY seq DESC LIMIT ?`, MAX_TURNS_PER_VIEW);
  const oldest = inbound.at(-1);
  if (!oldest) return undefined;
  return {
    instanceName,
    viewMode,
    target,
    sourceFilePath: `${path}#${viewMode}/${target}`,
    availableEpochs: readEpochs(database),
    journalRows: [...inbound, ...readJournal(`kind = 'outbound' AND seq >= ? ORDER BY seq`, oldest.seq)],
    activities: readActivities(
      database,
      inbound.map(({ inbound_seq }) => inbound_seq).filter((seq) => seq !== null),
    ),
    chatSources: selectRows(database, CHAT_SOURCE_COLUMNS, 'chat_sources').map(readChatSourceRow),
    syncRows: readKxSessionSyncRows(database),
  };
}

function readKxSessionSyncRows(database: Database): KxSessionSyncRow[] {
  return selectRows(database, SYNC_COLUMNS, 'kx_session_sync').map(readSyncRow);
}

function readEpochs(database: Database): number[] {
  const rows = database
    .prepare(
      `SELECT DISTINCT epoch FROM cognition_journal
       WHERE kind = 'inbound' AND ${COUNTED} AND epoch IS NOT NULL ORDER BY epoch DESC LIMIT ?`,
    )
    .all(MAX_AVAILABLE_EPOCHS);
  return rows.map(({ epoch }) => Number(epoch));
}

function readActivities(database: Database, inboundSeqs: readonly number[]): HarnessActivityRow[] {
  const isAsked = `inbound_seq IN (${placeholders(inboundSeqs)}) AND kind IN (${placeholders(ACTIVITY_KINDS)})`;
  const activities = selectRows(database, ACTIVITY_COLUMNS, `activities WHERE ${isAsked} ORDER BY id`, [
    ...inboundSeqs,
    ...ACTIVITY_KINDS,
  ]).map(readActivityRow);
  return [...activities, ...readMissingCompletions(database, activities)];
}

/** A call's completion may be logged under another message, or under none. */
function readMissingCompletions(
  database: Database,
  activities: readonly HarnessActivityRow[],
): HarnessActivityRow[] {
  const idsOf = (kind: string) =>
    activities
      .filter((row) => row.kind === kind)
      .map(toolIdOf)
      .filter((id) => id !== undefined);
  const open = new Set(idsOf('agent.tool_called'));
  for (const id of idsOf('agent.tool_completed')) open.delete(id);
  if (open.size === 0) return [];
  const window = [activities[0]!.id, activities.at(-1)!.id + COMPLETION_WINDOW_IDS, MAX_COMPLETIONS];
  return selectRows(
    database,
    ACTIVITY_COLUMNS,
    `activities WHERE kind = 'agent.tool_completed' AND id BETWEEN ? AND ? ORDER BY id LIMIT ?`,
    window,
  )
    .map(readActivityRow)
    .filter((row) => open.has(toolIdOf(row) ?? ''));
}

function toolIdOf({ detail_json }: HarnessActivityRow): string | undefined {
  return textField(safeParseJsonObject(detail_json), 'toolId') || undefined;
}

/** Selects only those of the given columns that exist in this version of the harness. */
function selectRows(
  database: Database,
  columns: string,
  source: string,
  parameters: readonly (string | number)[] = [],
): unknown[] {
  const existing = columnsOf(database, source.split(' ', 1)[0]!);
  const names = columns.split(' ').filter((name) => existing.includes(name));
  return names.length === 0
    ? []
    : database.prepare(`SELECT ${names.join(', ')} FROM ${source}`).all(...parameters);
}

function placeholders(values: readonly unknown[]): string {
  return values.map(() => '?').join(', ');
}
