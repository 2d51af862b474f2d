export interface FolderSyncEvent {
  relativePath: string;
  status: 'synced' | 'failed';
  targetUri: string;
  timestamp: string;
  error?: string;
}

/** The first few of a list of names that can be very long. */
export interface NameSample {
  count: number;
  names: string[];
}

/** Why files aren't synced. A folder that is left out by its name counts once. */
export type LeftOutReason = 'name' | 'size' | 'empty' | 'link' | 'limit' | 'unreadable';

export type LeftOutFiles = Partial<Record<LeftOutReason, NameSample>>;

/** A watched folder as the interface sees it. */
export interface FolderSyncRuleView {
  id: string;
  enabled: boolean;
  status: 'watching' | 'paused' | 'syncing' | 'error' | 'conflict';
  folderName: string;
  localPath: string;
  machineId: string;
  machineName?: string;
  targetUri: string;
  targetScope: 'shared' | 'personal';
  targetKey: string;
  /** The number of synced files that the folder still has. */
  syncedFilesCount: number;
  /** The number of files that are left to the next run. */
  waitingCount: number;
  /** Files that differ from what we last sent to the server. They are replaced only when the user says so. */
  conflicts: NameSample;
  leftOut: LeftOutFiles;
  /** Synced files that were renamed or deleted in the folder. The server keeps them. */
  removedFiles: NameSample;
  recentEvents: FolderSyncEvent[];
  lastSyncedAt?: string;
  lastError?: string;
}

export interface FolderSyncState {
  rules: FolderSyncRuleView[];
  /** The number of enabled rules. */
  activeCount: number;
  /** The number of enabled rules that have stopped syncing, or hold files back. */
  needsUserCount: number;
  /** Folders that are bound to another connection or scope, and don't sync now. Absent if there are none. */
  otherRules?: FolderSyncRuleView[];
}

export interface FolderPickResult {
  canceled: boolean;
  folderName?: string;
  localPath?: string;
}

export interface FolderSyncAddRequest {
  localPath: string;
  targetUri?: string;
  syncImmediately?: boolean;
}

export interface FolderSyncAddResult {
  ok: boolean;
  error?: string;
  rule?: FolderSyncRuleView;
  state: FolderSyncState;
}

export interface FolderSyncChangeResult {
  ok: boolean;
  state: FolderSyncState;
}

export interface FolderSyncRunResult extends FolderSyncChangeResult {
  uploadedCount: number;
  failedCount: number;
  error?: string;
}
