import { basename } from 'node:path';
import type { FolderSyncEvent } from '@shared/folder-sync';
import { type ImportServer, importFile } from './resource-import';
import { loadChangedSyncFile, type SyncCandidateFile, type SyncFolder } from './sync-folder';
import { type FolderSyncRule, isLocalRule, MAX_RECENT_EVENTS } from './sync-rule';
import { resolveTargetParentUri } from './target-uri';

export interface SyncRun {
  rule: FolderSyncRule;
  folder: SyncFolder;
  server: ImportServer;
  activeTargetKey(): Promise<string>;
  /** True for an automatic run, which records nothing if there was nothing to upload. */
  isSilent: boolean;
}

export interface SyncRunOutcome {
  ok: boolean;
  uploadedCount: number;
  failedCount: number;
  /** The first failure. */
  error?: string;
  /** True when changed files remain for the next run. */
  hasMore: boolean;
  /** Whether the rule changed and needs saving. */
  needsSave: boolean;
}

const MAX_UPLOADS_PER_CYCLE = 50;
const TARGET_CHANGED = '当前连接已切换，已中止本次目录上传';

/** Uploads the folder's changes and records the results on the rule. */
export async function runFolderSync(run: SyncRun): Promise<SyncRunOutcome> {
  const { rule, folder, isSilent } = run;
  if (isSilent && !rule.lastError && (await folder.isUnchanged?.(rule.fileStamps))) {
    return { ok: true, uploadedCount: 0, failedCount: 0, hasMore: false, needsSave: false };
  }
  const listing = await folder.list();
  if (!listing.ok) {
    const needsSave = rule.lastError !== listing.error;
    rule.lastError = listing.error;
    return { ok: false, uploadedCount: 0, failedCount: 0, error: listing.error, hasMore: false, needsSave };
  }

  const hasRemovedFiles = forgetMissingFiles(rule, listing.files);
  const { events, hasMore, hasNewStamps } = await uploadChangedFiles(run, listing.files);
  const uploadedCount = events.filter(({ status }) => status === 'synced').length;
  const error = events.find(({ status }) => status === 'failed')?.error;
  const isNotable = uploadedCount > 0 || !isSilent;
  const needsSave =
    hasRemovedFiles || hasNewStamps || events.length > 0 || isNotable || rule.lastError !== error;

  rule.recentEvents = [...events.toReversed(), ...rule.recentEvents].slice(0, MAX_RECENT_EVENTS);
  rule.syncedFilesCount = Object.keys(rule.fileHashes).length;
  rule.lastError = error;
  if (isNotable) rule.lastSyncedAt = new Date().toISOString();
  const failedCount = events.length - uploadedCount;
  return { ok: failedCount === 0, uploadedCount, failedCount, error, hasMore, needsSave };
}

/** Returns the events in chronological order. */
async function uploadChangedFiles(run: SyncRun, files: SyncCandidateFile[]) {
  const { rule, folder, server } = run;
  const events: FolderSyncEvent[] = [];
  let attempts = 0;
  let hasNewStamps = false;
  const isOurTarget = async () => (await run.activeTargetKey()) === rule.targetKey;

  for (const file of files) {
    const { relPath, stamp } = file;
    if (stamp && stamp === rule.fileStamps[relPath]) continue;

    const storedHash = rule.fileHashes[relPath];
    const isBudgetSpent = attempts >= MAX_UPLOADS_PER_CYCLE;
    // Comparing the content of a remote file would cost a transfer.
    if (isBudgetSpent && !isLocalRule(rule) && file.remoteDigest !== storedHash) {
      return { events, hasMore: true, hasNewStamps };
    }

    const parentUri = resolveTargetParentUri(rule.targetUri, relPath);
    const event = { relativePath: relPath, targetUri: parentUri };
    try {
      const changed = await loadChangedSyncFile(folder, file, storedHash);
      if (changed) {
        if (isBudgetSpent) return { events, hasMore: true, hasNewStamps };
        attempts++;
        if (!(await isOurTarget())) throw new Error(TARGET_CHANGED);
        await importFile(server, rule, { relPath, fileName: basename(file.absPath), parentUri }, changed);
        rule.fileHashes[relPath] = changed.digest;
        events.push({ ...event, status: 'synced', timestamp: new Date().toISOString() });
      }
      // Skip this file until it changes again.
      if (stamp) rule.fileStamps[relPath] = stamp;
      else delete rule.fileStamps[relPath];
      hasNewStamps ||= stamp !== undefined;
    } catch (error) {
      const isStopped = !(await isOurTarget());
      const message = isStopped ? TARGET_CHANGED : (error as Error).message;
      events.push({ ...event, status: 'failed', timestamp: new Date().toISOString(), error: message });
      if (isStopped) break;
    }
  }
  return { events, hasMore: false, hasNewStamps };
}

function forgetMissingFiles(rule: FolderSyncRule, files: readonly SyncCandidateFile[]): boolean {
  const present = new Set(files.map(({ relPath }) => relPath));
  let hasRemovedFiles = false;
  for (const record of [rule.fileHashes, rule.fileStamps, rule.pendingImports]) {
    for (const relPath of Object.keys(record)) {
      if (present.has(relPath)) continue;
      delete record[relPath];
      hasRemovedFiles = true;
    }
  }
  return hasRemovedFiles;
}
