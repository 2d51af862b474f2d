import { readSessionProbe, sessionPath } from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { ExpiringValue } from '@main/shared/expiring-cache';
import { extractKxSessionDirUri } from '../ids/server-session-ids';
import { SESSION_URI_MISS_CACHE_TTL_MS } from './session-directory';
import { OWN_SESSIONS_URI } from './session-tree';

/** Whether a server session has a commit. */
export interface CommitStateEntry {
  status: 'committed' | 'uncommitted' | 'missing' | 'unknown';
  /** Set if the session exists. */
  dirUri?: string;
}

export const COMMIT_STATE_TTL_MS = 60_000;
const UNKNOWN_STATE_TTL_MS = 10_000;

export async function probeRemoteSessionCommitState(
  server: TargetServer,
  remoteSessionId: string,
): Promise<ExpiringValue<CommitStateEntry>> {
  const { exists, commitCount, errorStatus, uri } = readSessionProbe(
    await server.lookWithTimeout(sessionPath(remoteSessionId)),
  );
  if (!exists && errorStatus === undefined) {
    return { value: { status: 'missing' }, lifetimeMs: SESSION_URI_MISS_CACHE_TTL_MS };
  }
  if (commitCount === undefined) return { value: { status: 'unknown' }, lifetimeMs: UNKNOWN_STATE_TTL_MS };
  const dirUri = extractKxSessionDirUri(uri) ?? OWN_SESSIONS_URI + remoteSessionId;
  const status = commitCount > 0 ? 'committed' : 'uncommitted';
  return { value: { status, dirUri }, lifetimeMs: COMMIT_STATE_TTL_MS };
}
