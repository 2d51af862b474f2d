import type { CommittedContent } from '../ids/content-signature';

/** What this client has committed of a session to one server target. */
export interface SessionSyncRecord extends CommittedContent {
  committedAt: string;
  /** The server session that holds it. */
  remoteSessionId: string;
  /** Missing in records of older versions. */
  lastTurn?: SentTurn;
  taskId?: string;
  archiveUri?: string;
  memoryDiffUri?: string;
}

/** The last turn as it was committed: behind it the next commit goes on. */
export interface SentTurn {
  /** Absent for logs without times. */
  startedAt?: string;
  replyLength: number;
}

/** By the session's own id. */
export type SyncRecords = Record<string, SessionSyncRecord>;

/** A session may be called like a member that every object has. */
export function recordOf(records: SyncRecords, sessionId: string): SessionSyncRecord | undefined {
  return Object.hasOwn(records, sessionId) ? records[sessionId] : undefined;
}
