import type { SyncTarget } from '@shared/connections';
import type { SyncRecords } from './sync-records';

/** A snapshot of the connected server's state, used while a list or a session is prepared. */
export interface ActiveSyncContext {
  target: SyncTarget;
  /** Empty while nothing is connected. */
  targetKey: string;
  syncRecords: SyncRecords;
  /** True when the active machine's memory plug-ins write to this same server. */
  matchesLocalHook: boolean;
  /** By server session id. */
  remoteSessionDirs: ReadonlyMap<string, string>;
  /** True when the server's session listing was truncated. */
  remoteSessionTreeHasMore: boolean;
  /** Whether a server session has a commit, by its id. No entry means unknown. */
  remoteSessionCommitStates: ReadonlyMap<string, boolean>;
}
