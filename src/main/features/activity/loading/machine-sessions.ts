import type { IndexedSessionFile } from '../discovery/indexed-session-file';
import type { ParsedLog } from './session-log';

/** The sessions of one machine, however it is reached. */
export interface MachineSessions {
  scan(): Promise<SessionScan>;
  /** What can't be read now is missing from the answer. */
  read(files: readonly IndexedSessionFile[]): Promise<Map<IndexedSessionFile, ParsedLog>>;
}

export interface SessionScan {
  files: IndexedSessionFile[];
  /** The lists that two of the agents keep of their sessions. */
  codexIndexText: string;
  moskIndexText: string;
}
