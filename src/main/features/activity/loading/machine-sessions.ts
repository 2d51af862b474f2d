import type { IndexedSessionFile } from '../discovery/indexed-session-file';
import type { ParsedLog } from './session-log';

/** Access to the sessions of one machine, local or remote. */
export interface MachineSessions {
  scan(): Promise<SessionScan>;
  read(files: readonly IndexedSessionFile[]): Promise<ReadLogs>;
}

/**
 * The value is undefined for a log that can't be parsed now. A log that the machine didn't return has no
 * entry.
 */
export type ReadLogs = Map<IndexedSessionFile, ParsedLog | undefined>;

export interface SessionScan {
  files: IndexedSessionFile[];
  /** The contents of the session index files of Codex and Mosk. */
  codexIndexText: string;
  moskIndexText: string;
}
