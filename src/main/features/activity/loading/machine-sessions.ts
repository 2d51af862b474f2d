import type { IndexedSessionFile } from '../discovery/indexed-session-file';
import type { ParsedLog } from './session-log';

/** The sessions of one machine, however it is reached. */
export interface MachineSessions {
  scan(): Promise<SessionScan>;
  read(files: readonly IndexedSessionFile[]): Promise<ReadLogs>;
}

/** Undefined for a log that can't be parsed now. One that the machine didn't answer for is missing. */
export type ReadLogs = Map<IndexedSessionFile, ParsedLog | undefined>;

export interface SessionScan {
  files: IndexedSessionFile[];
  /** The lists that two of the agents keep of their sessions. */
  codexIndexText: string;
  moskIndexText: string;
}
