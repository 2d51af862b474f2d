import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import type { FolderSyncEvent, FolderSyncRuleView } from '@shared/folder-sync';
import { LOCAL_MACHINE_ID, machineIdOf } from '@shared/machines';
import { type Fields, fieldsOf, isRecord, numberField, textField } from '@shared/untyped-input';
import { classifyTargetScope, normalizeTargetDirectoryUri } from './target-uri';

/** A watched folder, bound permanently to its machine, its server directory and its connection. */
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
  /** The SHA-256 of each uploaded file, by relative path. */
  fileHashes: Record<string, string>;
  /** The size and times of files that are up to date. A file isn't read again until these change. */
  fileStamps: Record<string, string>;
  /** Imports that the server had not finished when we last asked. */
  pendingImports: Record<string, PendingImport>;
  syncedFilesCount: number;
  /** The newest first. */
  recentEvents: FolderSyncEvent[];
  lastSyncedAt?: string;
  lastError?: string;
}

interface PendingImport {
  taskId: string;
  /** The digest of the uploaded content. */
  digest: string;
}

export const MAX_RECENT_EVENTS = 16;
export const LOCAL_FOLDER_MISSING = '本机目录不存在或已移动';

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
    fileStamps: recordField(fields, 'fileStamps'),
    pendingImports: recordField(fields, 'pendingImports'),
    syncedFilesCount: numberField(fields, 'syncedFilesCount') ?? 0,
    recentEvents: Array.isArray(fields.recentEvents) ? fields.recentEvents.slice(0, MAX_RECENT_EVENTS) : [],
    lastSyncedAt: textField(fields, 'lastSyncedAt'),
    lastError: textField(fields, 'lastError'),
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
    fileStamps: {},
    pendingImports: {},
    syncedFilesCount: 0,
    recentEvents: [],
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
  return isLocalRule(rule) && !existsSync(rule.localPath);
}

/** Converts a rule to the form that the interface receives. */
export function toPublicRule(rule: FolderSyncRule, isRunning: boolean): FolderSyncRuleView {
  const isMissing = isLocalFolderMissing(rule);
  const { fileHashes, fileStamps, pendingImports, ...view } = rule;
  return {
    ...view,
    machineName: rule.machineName || (isLocalRule(rule) ? '本机' : undefined),
    recentEvents: [...rule.recentEvents],
    lastError: isMissing ? LOCAL_FOLDER_MISSING : rule.lastError,
    status: statusOf(rule, isRunning, isMissing),
  };
}

export function folderNameOf(path: string): string {
  return basename(path) || path;
}

function statusOf(
  rule: FolderSyncRule,
  isRunning: boolean,
  isMissing: boolean,
): FolderSyncRuleView['status'] {
  if (isRunning) return 'syncing';
  if (isMissing) return 'error';
  if (!rule.enabled) return 'paused';
  return rule.lastError ? 'error' : 'watching';
}

function recordField<T>(fields: Fields, name: string): Record<string, T> {
  const value = fields[name];
  return isRecord(value) ? (value as Record<string, T>) : {};
}
