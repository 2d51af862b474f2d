import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import { textFor } from '@desktop-kit/services/interface-language';
import { hasTexts } from '@main/shared/target-records';
import type {
  FolderSyncEvent,
  FolderSyncRuleView,
  LeftOutFiles,
  LeftOutReason,
  NameSample,
} from '@shared/folder-sync';
import { LOCAL_MACHINE_ID, machineIdOf } from '@shared/machines';
import {
  type Fields,
  fieldsOf,
  isRecord,
  numberField,
  recordsIn,
  textField,
  textListField,
} from '@shared/untyped-input';
import { classifyTargetScope, normalizeTargetDirectoryUri } from './target-uri';

/** A watched folder, bound to its machine, its server directory and its connection. */
export interface FolderSyncRule {
  id: string;
  enabled: boolean;
  localPath: string;
  folderName: string;
  machineId: string;
  machineName?: string;
  targetUri: string;
  targetScope: 'shared' | 'personal';
  targetKey: string;
  /** The SHA-256 of each uploaded file, by relative path. Missing files keep theirs: a drive may be away. */
  fileHashes: Record<string, string>;
  /** The size and time that the server gave each uploaded file. Rules of earlier versions have none. */
  serverStamps: Record<string, string>;
  /** The size and times of files that are up to date. A file isn't read again until these change. */
  fileStamps: Record<string, string>;
  /** Imports that were sent, but not seen to succeed. */
  pendingImports: Record<string, PendingImport>;
  /** For each changed file that would replace something we didn't write, the server stamp of what is there. */
  conflicts: Record<string, string>;
  leftOut: LeftOutFiles;
  removedFiles: NameSample;
  /** Set until the records have been compared with the server of another connection. */
  isMoved?: true;
  syncedFilesCount: number;
  /** The number of files that are left to the next run. */
  waitingCount: number;
  /**
   * The number of files sent by the sync that the user has started, until its end was told. A paused folder syncs
   * while this is set.
   */
  startedUploads?: number;
  /** The newest first. */
  recentEvents: FolderSyncEvent[];
  lastSyncedAt?: string;
  lastError?: string;
  /** Rules of earlier versions have none until their next run. */
  errorState?: ErrorState;
  /** What the user was told about since a run last ended with neither. */
  told: UserNeed[];
}

/** Why a run couldn't do all of its work. */
export interface SyncError {
  error: string;
  /** True if the server or the folder's machine doesn't answer, which mostly passes by itself. */
  isUnanswered?: boolean;
}

interface ErrorState {
  isUnanswered: boolean;
  /** When errors of this kind began, in epoch milliseconds. */
  since: number;
}

export type UserNeed = 'conflicts' | 'error';

interface PendingImport {
  /** Absent if the server's response was lost, or the import has failed. */
  taskId?: string;
  /** The digest of the uploaded content. */
  digest: string;
  hasFailed?: true;
}

export const MAX_RECENT_EVENTS = 16;
export const localFolderMissing = () =>
  textFor('本机目录不存在或已移动', 'The folder does not exist any more, or was moved');
const SAMPLE_SIZE = 5;

/** Most errors pass with the next attempt. */
const ERROR_PATIENCE_MS = 2 * 60_000;
const UNANSWERED_PATIENCE_MS = 24 * 3_600_000;

/** Returns null for a stored entry without a folder. */
export function parseRule(raw: unknown): FolderSyncRule | null {
  const fields = fieldsOf(raw);
  const id = textField(fields, 'id');
  const localPath = textField(fields, 'localPath');
  if (!id || !localPath) return null;
  const targetUri = normalizeTargetDirectoryUri(textField(fields, 'targetUri') ?? '');
  return {
    id,
    enabled: fields.enabled === true,
    localPath,
    folderName: textField(fields, 'folderName') || folderNameOf(localPath),
    machineId: textField(fields, 'machineId') || LOCAL_MACHINE_ID,
    machineName: textField(fields, 'machineName'),
    targetUri,
    targetScope: classifyTargetScope(targetUri),
    // A rule without a connection is never shown and never synced.
    targetKey: textField(fields, 'targetKey') ?? '',
    fileHashes: recordField(fields, 'fileHashes'),
    serverStamps: recordField(fields, 'serverStamps'),
    fileStamps: recordField(fields, 'fileStamps'),
    pendingImports: recordField(fields, 'pendingImports'),
    conflicts: recordField(fields, 'conflicts'),
    leftOut: readLeftOut(fields.leftOut),
    removedFiles: readSample(fields.removedFiles),
    isMoved: fields.isMoved === true || undefined,
    syncedFilesCount: numberField(fields, 'syncedFilesCount') ?? 0,
    waitingCount: numberField(fields, 'waitingCount') ?? 0,
    startedUploads: numberField(fields, 'startedUploads'),
    recentEvents: recordsIn(fields.recentEvents).filter(isEvent).slice(0, MAX_RECENT_EVENTS),
    lastSyncedAt: textField(fields, 'lastSyncedAt'),
    lastError: textField(fields, 'lastError'),
    errorState: readErrorState(fields.errorState),
    told: textListField(fields, 'told') as UserNeed[],
  };
}

export function createRule(
  place: Pick<FolderSyncRule, 'localPath' | 'folderName' | 'targetUri' | 'targetKey'>,
  machine: { id: string; name: string } | null,
): FolderSyncRule {
  return {
    id: randomUUID(),
    enabled: true,
    ...place,
    machineId: machineIdOf(machine),
    machineName: machine?.name ?? '本机',
    targetScope: classifyTargetScope(place.targetUri),
    fileHashes: {},
    serverStamps: {},
    fileStamps: {},
    pendingImports: {},
    conflicts: {},
    leftOut: {},
    removedFiles: sampleOf([]),
    syncedFilesCount: 0,
    waitingCount: 0,
    recentEvents: [],
    told: [],
  };
}

/** Whether two rules sync the same folder to the same target. */
export function isSameRule(a: FolderSyncRule, b: FolderSyncRule): boolean {
  return (['localPath', 'machineId', 'targetUri', 'targetKey'] as const).every(
    (field) => a[field] === b[field],
  );
}

export const isLocalRule = (rule: FolderSyncRule) => rule.machineId === LOCAL_MACHINE_ID;

export function isLocalFolderMissing(rule: FolderSyncRule): boolean {
  // With the slash, a file in its place doesn't count.
  return isLocalRule(rule) && !existsSync(`${rule.localPath}/`);
}

/** Converts a rule to the form that the interface receives. */
export function toPublicRule(rule: FolderSyncRule, isRunning: boolean): FolderSyncRuleView {
  const isMissing = isLocalFolderMissing(rule);
  const {
    fileHashes,
    serverStamps,
    fileStamps,
    pendingImports,
    isMoved,
    startedUploads,
    errorState,
    told,
    ...view
  } = rule;
  return {
    ...view,
    conflicts: sampleOf(Object.keys(rule.conflicts)),
    machineName: rule.machineName || (isLocalRule(rule) ? '本机' : undefined),
    recentEvents: [...rule.recentEvents],
    lastError: isMissing ? localFolderMissing() : rule.lastError,
    status: statusOf(rule, isRunning, isMissing),
  };
}

/** Binds a rule to another connection. Its server may be another one, which has none of the files. */
export function moveRule(rule: FolderSyncRule, targetKey: string): void {
  Object.assign(rule, { targetKey, isMoved: true, pendingImports: {}, conflicts: {}, told: [] });
  noteError(rule);
}

/** Records the error of a run, or that there was none. Returns whether that has changed the rule. */
export function noteError(
  rule: FolderSyncRule,
  { error, isUnanswered = false }: Partial<SyncError> = {},
): boolean {
  const hasKind = rule.errorState?.isUnanswered === isUnanswered;
  const errorState = hasKind ? rule.errorState : { isUnanswered, since: Date.now() };
  const changes = { lastError: error, errorState: error === undefined ? undefined : errorState };
  const hasChanged = rule.lastError !== changes.lastError || rule.errorState !== changes.errorState;
  Object.assign(rule, changes);
  return hasChanged;
}

/** Makes the next run treat a file as new. */
export function forgetFile(rule: FolderSyncRule, relPath: string): void {
  for (const record of [rule.fileHashes, rule.serverStamps, rule.fileStamps]) delete record[relPath];
}

export function readLeftOut(raw: unknown): LeftOutFiles {
  const samples = Object.entries(fieldsOf(raw)).map(([reason, sample]) => [reason, readSample(sample)]);
  return Object.fromEntries(samples);
}

/** Adds names to those that are left out for a reason. */
export function withLeftOut(leftOut: LeftOutFiles, reason: LeftOutReason, added: string[]): LeftOutFiles {
  if (added.length === 0) return leftOut;
  const { count, names } = leftOut[reason] ?? sampleOf([]);
  return { ...leftOut, [reason]: { ...sampleOf([...names, ...added]), count: count + added.length } };
}

export const sampleOf = (names: readonly string[]): NameSample => ({
  count: names.length,
  names: names.slice(0, SAMPLE_SIZE),
});

export function folderNameOf(path: string): string {
  return basename(path) || path;
}

/** Returns why the folder needs the user. The import menu and the notifications both go by this. */
export function userNeedsOf({ enabled, conflicts, errorState }: FolderSyncRule): UserNeed[] {
  if (!enabled) return [];
  const needs: UserNeed[] = [];
  if (Object.keys(conflicts).length > 0) needs.push('conflicts');
  const patience = errorState?.isUnanswered ? UNANSWERED_PATIENCE_MS : ERROR_PATIENCE_MS;
  if (errorState && Date.now() - errorState.since >= patience) needs.push('error');
  return needs;
}

function statusOf(
  rule: FolderSyncRule,
  isRunning: boolean,
  isMissing: boolean,
): FolderSyncRuleView['status'] {
  if (isRunning) return 'syncing';
  if (isMissing) return 'error';
  if (!rule.enabled) return 'paused';
  if (rule.lastError) return 'error';
  return Object.keys(rule.conflicts).length > 0 ? 'conflict' : 'watching';
}

function readErrorState(raw: unknown): ErrorState | undefined {
  const fields = fieldsOf(raw);
  const since = numberField(fields, 'since');
  return since === undefined ? undefined : { isUnanswered: fields.isUnanswered === true, since };
}

function readSample(raw: unknown): NameSample {
  const fields = fieldsOf(raw);
  return { count: numberField(fields, 'count') ?? 0, names: textListField(fields, 'names') };
}

const isEvent = (raw: Fields): raw is Fields & FolderSyncEvent =>
  hasTexts(raw, ['relativePath', 'targetUri', 'status', 'timestamp', 'error']);

function recordField<T>(fields: Fields, name: string): Record<string, T> {
  const value = fields[name];
  return isRecord(value) ? (value as Record<string, T>) : {};
}
