import type { SyncTarget } from '@shared/connections';
import type { SyncRecords } from './sync-records';

/** What is known of the connected server while a list or a session is prepared. */
export interface ActiveSyncContext {
  target: SyncTarget;
  /** Empty while nothing is connected. */
  targetKey: string;
  syncRecords: SyncRecords;
  /** The memory plug-ins of the active machine write to this very server. */
  matchesLocalHook: boolean;
  /** By server session id. */
  remoteSessionDirs: ReadonlyMap<string, string>;
  /** The server holds more sessions than were read. */
  remoteSessionTreeHasMore: boolean;
  /** Whether a server session has a commit, by its id. Absent while that is open. */
  remoteSessionCommitStates: ReadonlyMap<string, boolean>;
}
