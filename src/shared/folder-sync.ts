export interface FolderSyncEvent {
  relativePath: string;
  status: 'synced' | 'failed';
  targetUri: string;
  timestamp: string;
  error?: string;
}

/** A watched folder as the interface sees it. */
export interface FolderSyncRuleView {
  id: string;
  enabled: boolean;
  status: 'watching' | 'paused' | 'syncing' | 'error';
  folderName: string;
  localPath: string;
  machineId: string;
  machineName?: string;
  targetUri: string;
  targetScope: 'shared' | 'personal';
  targetKey: string;
  syncedFilesCount: number;
  recentEvents: FolderSyncEvent[];
  lastSyncedAt?: string;
  lastError?: string;
}

export interface FolderSyncState {
  rules: FolderSyncRuleView[];
  /** The number of enabled rules. */
  activeCount: number;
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
