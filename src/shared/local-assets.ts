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
  /** The file doesn't fit into one message, so it can't be synced. */
  isTooLarge?: boolean;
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

/** The server's skill of the same name, as far as it is known. */
export interface ServerCopy {
  /** The server has this text. */
  remoteSynced: boolean;
  remoteUri?: string;
  /**
   * Why the skill isn't synced although the server has one of its name: it was edited here since, or the server
   * has a text from elsewhere, which only an overwrite replaces.
   */
  remoteDifference?: 'edited-here' | 'other-text';
  /** Set while the server can't be compared with. */
  held?: Extract<HeldState, { state: 'unknown' }>;
}

export interface LocalSkillItem extends ServerCopy {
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
  /** The files beside SKILL.md, which aren't synced. */
  otherFileCount: number;
  sizeBytes: number;
  updatedAt: string;
  /** The SKILL.md doesn't fit into one message, so it can't be synced. */
  isTooLarge?: boolean;
}

export interface SkillSyncResult {
  ok: boolean;
  skillId: string;
  message: string;
  remoteUri?: string;
}
