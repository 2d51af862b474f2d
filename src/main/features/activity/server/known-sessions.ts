import type { TargetServer } from '@main/features/workbench-auth/target-server';
import { ExpiringCache } from '@main/shared/expiring-cache';
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { extractKxSessionDirUri } from '../ids/server-session-ids';
import {
  COMMIT_STATE_TTL_MS,
  type CommitStateEntry,
  probeRemoteSessionCommitState,
} from './commit-state-probe';
import {
  fetchRemoteSessionDirs,
  learnSessionDir,
  OWN_SESSIONS_URI,
  type RemoteSessionTree,
} from './session-tree';

const SESSION_COMMIT_PROBE_CONCURRENCY = 8;

/** Caches recent server responses about sessions, by target. */
export class KnownSessions {
  readonly #remoteSessionsTreeCache = new ExpiringCache<RemoteSessionTree>();
  readonly #sessionCommitStateCache = new ExpiringCache<CommitStateEntry>();

  list(server: TargetServer): Promise<RemoteSessionTree> {
    return this.#remoteSessionsTreeCache.find(server.targetKey, () => fetchRemoteSessionDirs(server));
  }

  /** Probes the sessions whose commit state isn't known, a few at a time. */
  async probe(server: TargetServer, sessionIds: Iterable<string>): Promise<void> {
    await forEachConcurrently(new Set(sessionIds), SESSION_COMMIT_PROBE_CONCURRENCY, (id) =>
      this.#sessionCommitStateCache.find(`${server.targetKey}::${id}`, () =>
        probeRemoteSessionCommitState(server, id),
      ),
    );
  }

  /** By server session id. */
  commitStates(targetKey: string): Map<string, CommitStateEntry> {
    return this.#sessionCommitStateCache.allOf(`${targetKey}::`);
  }

  /** Records a session that a commit or a look-up found since the last listing. */
  recordKnownRemoteSession(targetKey: string, sessionId: string, archiveOrSessionUri?: string): void {
    const dirUri = extractKxSessionDirUri(archiveOrSessionUri) ?? OWN_SESSIONS_URI + sessionId;
    const tree = this.#remoteSessionsTreeCache.get(targetKey);
    if (tree) learnSessionDir(tree.sessionDirs, sessionId, dirUri);
  }

  recordKnownSessionCommitState(targetKey: string, sessionId: string, committed = true): void {
    this.#sessionCommitStateCache.set(`${targetKey}::${sessionId}`, {
      value: { status: committed ? 'committed' : 'uncommitted' },
      lifetimeMs: COMMIT_STATE_TTL_MS,
    });
  }

  clear(): void {
    this.#remoteSessionsTreeCache.clear();
    this.#sessionCommitStateCache.clear();
  }
}
