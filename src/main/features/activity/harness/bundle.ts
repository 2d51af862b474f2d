import type { HollowmereViewMode } from '@shared/hollowmere';
import { type Fields, fieldsOf, isRecord } from '@shared/untyped-input';

/** The rows of one view of an instance. A remote machine sends them as JSON, with the same names. */
export interface HollowmereSessionBundle {
  instanceName: string;
  viewMode: HollowmereViewMode;
  /** A chat's id or an epoch's number. */
  target: string;
  sourceFilePath: string;
  /** Newest first. */
  availableEpochs: number[];
  journalRows: JournalRow[];
  activities: HarnessActivityRow[];
  chatSources: ChatSourceRow[];
  syncRows: KxSessionSyncRow[];
}

export interface JournalRow {
  seq: number;
  /** 0 means no epoch. */
  epoch: number;
  kind: string;
  status: string;
  at_ms: number;
  /** The message's sequence number or, in an outbound row, that of the message it replies to. */
  inbound_seq: number | null;
  chat_id: string | null;
  thread_id: string | null;
  message_id: string | null;
  actor: string;
  text: string;
  detail_json: string;
}

export interface HarnessActivityRow {
  id: number;
  kind: string;
  title: string;
  summary: string;
  inbound_seq: number | null;
  status: string;
  detail_json: string;
  occurred_at_ms: number;
}

export interface ChatSourceRow {
  chat_id: string;
  chat_type: string;
  name: string;
  source_ref: string | null;
}

/** How far the harness has sent and archived the journal of one epoch. */
export interface KxSessionSyncRow {
  epoch: number;
  session_id: string;
  uri: string | null;
  synced_seq: number;
  finalized_seq: number;
  archived_seq: number;
  archived_at_ms: number | null;
}

/** Only the newest turns are loaded. */
export const MAX_TURNS_PER_VIEW = 40;

/** Reads a view that another machine sent. */
export function readBundle(raw: Fields): HollowmereSessionBundle | undefined {
  if (typeof raw.instanceName !== 'string' || !Array.isArray(raw.journalRows)) return undefined;
  return {
    instanceName: raw.instanceName,
    viewMode: raw.viewMode === 'epoch' ? 'epoch' : 'chat',
    target: text(raw.target),
    sourceFilePath: text(raw.sourceFilePath),
    availableEpochs: rowsOf(raw.availableEpochs, Number).filter(Number.isFinite),
    journalRows: rowsOf(raw.journalRows, readJournalRow),
    activities: rowsOf(raw.activities, readActivityRow),
    chatSources: rowsOf(raw.chatSources, readChatSourceRow),
    syncRows: rowsOf(raw.syncRows, readSyncRow),
  };
}

// Older harnesses lack some columns, and any column may be null.

export function readJournalRow(raw: unknown): JournalRow {
  const row = fieldsOf(raw);
  return {
    seq: number(row.seq),
    epoch: number(row.epoch),
    kind: text(row.kind),
    status: text(row.status),
    at_ms: number(row.at_ms),
    inbound_seq: orNull(row.inbound_seq, number),
    chat_id: orNull(row.chat_id, text),
    thread_id: orNull(row.thread_id, text),
    message_id: orNull(row.message_id, text),
    actor: text(row.actor),
    text: text(row.text),
    detail_json: text(row.detail_json),
  };
}

export function readActivityRow(raw: unknown): HarnessActivityRow {
  const row = fieldsOf(raw);
  return {
    id: number(row.id),
    kind: text(row.kind),
    title: text(row.title),
    summary: text(row.summary),
    inbound_seq: orNull(row.inbound_seq, number),
    status: text(row.status),
    detail_json: text(row.detail_json),
    occurred_at_ms: number(row.occurred_at_ms),
  };
}

export function readChatSourceRow(raw: unknown): ChatSourceRow {
  const row = fieldsOf(raw);
  return {
    chat_id: text(row.chat_id),
    chat_type: text(row.chat_type),
    name: text(row.name),
    source_ref: orNull(row.source_ref, text),
  };
}

export function readSyncRow(raw: unknown): KxSessionSyncRow {
  const row = fieldsOf(raw);
  return {
    epoch: number(row.epoch),
    session_id: text(row.session_id),
    uri: orNull(row.uri, text),
    synced_seq: number(row.synced_seq),
    finalized_seq: number(row.finalized_seq ?? -1),
    archived_seq: number(row.archived_seq),
    archived_at_ms: orNull(row.archived_at_ms, number),
  };
}

function rowsOf<Row>(raw: unknown, read: (row: unknown) => Row): Row[] {
  return Array.isArray(raw) ? raw.map((row) => read(row)) : [];
}

function text(value: unknown): string {
  return value === null || value === undefined || isRecord(value) ? '' : String(value);
}

function number(value: unknown): number {
  const result = Number(value ?? 0);
  return Number.isFinite(result) ? result : 0;
}

function orNull<T>(value: unknown, read: (value: unknown) => T): T | null {
  return value === null || value === undefined ? null : read(value);
}
