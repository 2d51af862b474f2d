import type { HeldState } from './held-state';

/** Memory files and skills that coding agents store on the active machine. */
export interface LocalMemoryItem {
  id: string;
  agentId: string;
  agentName: string;
  assetModule: string;
  categoryLabel: string;
  label: string;
  project: string;
  scope: string;
  filePath: string;
  sizeBytes: number;
  updatedAt: string;
  preview: string;
  contentHash: string;
  /** True when the connected server holds this text. */
  syncUpToDate: boolean;
  held?: HeldState;
  syncedAt?: string;
  syncedSessionId?: string;
}

export interface LocalContentResult {
  ok: boolean;
  content: string;
  error?: string;
}

export interface MemorySyncResult {
  ok: boolean;
  fileId: string;
  message: string;
  contentHash?: string;
  sessionId?: string;
  syncedAt?: string;
  /** The server had this text already. */
  isUnchanged?: boolean;
}

export interface LocalSkillItem {
  id: string;
  name: string;
  description: string;
  /** The agent that has the primary copy. */
  agentId: string;
  agentIds: string[];
  agentName: string;
  agentNames: string[];
  dirPath: string;
  skillFilePath: string;
  sizeBytes: number;
  updatedAt: string;
  /** The server has a skill of this name. */
  remoteSynced: boolean;
  remoteUri?: string;
}

export interface SkillSyncResult {
  ok: boolean;
  skillId: string;
  message: string;
  remoteUri?: string;
}
