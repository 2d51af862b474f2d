import type { MemoryCategoryCounts, MemoryChangeItem } from './memories';

/** The fields that the product's own harness adds to sessions and turns. */
export type HollowmereViewMode = 'chat' | 'epoch';

export const HOLLOWMERE_DB_URI_PREFIX = 'hollowmere-db://';

/** Builds the session id of one view. The target is a chat's id or an epoch's number. */
export function buildHollowmereDbUri(
  instanceName: string,
  viewMode: HollowmereViewMode,
  target: string,
): string {
  const instance = encodeURIComponent(instanceName);
  return `${HOLLOWMERE_DB_URI_PREFIX}${instance}/${viewMode}/${encodeURIComponent(target)}`;
}

export interface HollowmereSessionInfo {
  instanceName: string;
  viewMode: HollowmereViewMode;
  epoch: number;
  /** Newest first. */
  availableEpochs: number[];
  chatId?: string;
  chatName?: string;
  chatType?: string;
  source?: string;
  kxSessionId?: string;
  kxSessionUri?: string;
  archivedAt?: string;
  archivedCount: number;
  syncedCount: number;
  pendingCount: number;
  archiveImpact?: ArchiveImpact | null;
  archiveImpactByEpoch?: Record<string, ArchiveImpact>;
  archiveImpactSource?: ArchiveImpactSource;
  archiveImpactSourceUrl?: string;
  archiveImpactStatus?: ArchiveImpactStatus;
}

export interface HollowmereTurnInfo {
  instanceName: string;
  journalSeq: number;
  inboundSeq?: number;
  epoch: number;
  chatId: string;
  chatType: string;
  chatName: string;
  source: string;
  senderName: string;
  ownerPrefFiles: number;
  senderPrefFiles: number;
  autoRecallStatus: 'off' | 'hits' | 'none' | 'timeout' | 'failed';
  mcpCalls: McpCallRecord[];
  injectedContext?: InjectedDaemonContext;
  delegatedTasks?: DelegatedTask[];
  silentReason?: string;
  outcome: 'replied' | 'delegated' | 'silent' | 'pending';
  syncStage: 'pending' | 'synced' | 'archived';
  archivedAt?: string;
  kxSessionId?: string;
  kxSessionUri?: string;
}

export interface DelegatedTask {
  id: string;
  title: string;
}

export interface McpCallRecord {
  toolId?: string;
  toolName: string;
  serverName?: string;
  /** "quorindale" for the product's own tools. */
  scope: 'quorindale' | 'agent';
  mode: 'read' | 'write' | 'action';
  status: 'error' | 'ok' | 'running';
  summary: string;
  targetUri?: string;
  inputArgs?: string;
  inputPreview?: string;
  outputText?: string;
  outputPreview?: string;
  errorText?: string;
  durationMs?: number;
  hitsCount?: number;
  occurredAt: string;
}

export interface PreferenceMemoryItem {
  title: string;
  content: string;
  who: string;
}

/** The context that the daemon injected when a turn started. */
export interface InjectedDaemonContext {
  sourceKind: 'turn_started' | 'steered' | 'memory_attached_only';
  model?: string;
  runtime?: string;
  historyChars?: number;
  preferences: PreferenceMemoryItem[];
  recentChatHeader?: string;
  recentChatLines: string[];
  tasksSummary?: string;
  rawInputPreview?: string;
  truncated?: boolean;
}

export type ArchiveImpactSource = 'workspace' | 'hollowmere-config' | 'local-kxcli';
export type ArchiveImpactStatus = 'loaded' | 'empty' | 'unreachable' | 'disconnected';

export interface ArchiveImpactBatch {
  archiveName: string;
  archiveUri: string;
  memoryDiffUri: string;
  extractedAt?: string;
  changes: MemoryChangeItem[];
  memoryCategories: MemoryCategoryCounts;
  addedCount: number;
  updatedCount: number;
  deletedCount: number;
}

/** The memory changes from the archives of one epoch. */
export interface ArchiveImpact {
  changes: MemoryChangeItem[];
  addedCount: number;
  updatedCount: number;
  deletedCount: number;
  archiveCount: number;
  memoryCategories: MemoryCategoryCounts;
  latestArchiveName: string;
  latestArchiveUri: string;
  memoryDiffUri: string;
  batches: ArchiveImpactBatch[];
  source?: ArchiveImpactSource;
  sourceUrl?: string;
}
