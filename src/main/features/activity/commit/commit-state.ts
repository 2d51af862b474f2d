import { resolveActivityStrategyId } from '@shared/activity-strategy';
import type { SessionDetail } from '@shared/sessions';
import {
  extractKnownHollowmereSessionId,
  extractKnownHollowmereSessionUri,
} from '../harness/known-server-session';
import { isSessionSyncUpToDate } from '../ids/content-signature';
import {
  deriveImportSessionId,
  deriveLiveSessionId,
  extractKxSessionDirUri,
} from '../ids/server-session-ids';
import { matchRemoteSessionDir, type RemoteSessionMatch } from '../server/session-tree';
import type { ActiveSyncContext } from './active-sync-context';
import { recordOf, type SessionSyncRecord } from './sync-records';

/**
 * Says of a session, as its parser built it, whether it is on the connected server. Any of three can say
 * yes: our record, while the session is what it was then; the agent's plug-in, if it writes to this
 * server; and the server's own sessions, as long as we have no record.
 */
export function applySyncToDetail(detail: SessionDetail, ctx: ActiveSyncContext): SessionDetail {
  const { summary, turns } = detail;
  const strategyId = summary.strategyId ?? resolveActivityStrategyId(summary.agentId);
  if (summary.agentId === 'hollowmere') {
    return { ...detail, kxSessionUri: harnessSessionUri(detail, ctx), summary: { ...summary, strategyId } };
  }
  const record = recordOf(ctx.syncRecords, summary.id);
  const found = findOnServer(detail, ctx, record);
  const isFound = !record && found.isCommitted;
  const committed =
    isSessionSyncUpToDate(record, detail) || (summary.committed && ctx.matchesLocalHook) || isFound;

  const latest = turns.at(-1)!;
  const { commit } = latest;
  return {
    ...detail,
    kxSessionUri:
      sessionDirOf(record) ?? ((ctx.matchesLocalHook && sessionDirOf(commit)) || found.match?.dirUri),
    summary: { ...summary, strategyId, committed },
    turns: turns.with(-1, {
      ...latest,
      commit: {
        ...commit,
        archiveName: commit.archiveName ?? archiveNameIn(record?.archiveUri),
        archiveUri: commit.archiveUri ?? record?.archiveUri,
        committed: commit.committed || record !== undefined || isFound,
        committedAt: record?.committedAt ?? commit.committedAt,
        hookCommitted: commit.committed,
        memoryDiffUri: commit.memoryDiffUri ?? record?.memoryDiffUri,
        remoteSessionId: record?.remoteSessionId ?? commit.remoteSessionId ?? found.match?.sessionId,
        syncedToCurrentTarget: committed,
      },
    }),
  };
}

/** The ids of which only the server can say whether they have a commit. */
export function undecidedSessionIds(detail: SessionDetail, ctx: ActiveSyncContext): string[] {
  const { agentId, id, committed } = detail.summary;
  const isDecided = recordOf(ctx.syncRecords, id) !== undefined || (committed && ctx.matchesLocalHook);
  if (agentId === 'hollowmere' || isDecided) return [];
  const match = matchOf(detail, ctx);
  const importId = deriveImportSessionId(agentId, id);
  const ids = [match?.sessionId, importId && ctx.remoteSessionDirs.has(importId) ? importId : undefined];
  // What was read of the server's sessions may lack this one.
  if (!match && ctx.remoteSessionTreeHasMore) ids.push(deriveLiveSessionId(agentId, id), importId);
  return ids.filter((sessionId) => sessionId !== undefined);
}

export function archiveNameIn(uri: string | undefined): string | undefined {
  return uri?.split('/').findLast(Boolean);
}

/** The session's directory, from whatever a commit has left in it. */
export function sessionDirOf(
  place: { archiveUri?: string; memoryDiffUri?: string } | undefined,
): string | undefined {
  return extractKxSessionDirUri(place?.archiveUri) ?? extractKxSessionDirUri(place?.memoryDiffUri);
}

/** The server session that stands for a session of this machine, and whether it was committed. */
function findOnServer(
  detail: SessionDetail,
  ctx: ActiveSyncContext,
  record: SessionSyncRecord | undefined,
): { match?: RemoteSessionMatch; isCommitted: boolean } {
  const match = matchOf(detail, ctx, record);
  const importId = deriveImportSessionId(detail.summary.agentId, detail.summary.id);
  if (match && match.sessionId !== importId && !isOpen(match.sessionId, detail, ctx)) {
    return { match, isCommitted: true };
  }
  const importDir = importId && ctx.remoteSessionDirs.get(importId);
  if (!importDir) return { match, isCommitted: false };
  // An import that has no commit failed half way.
  const isCommitted = ctx.remoteSessionCommitStates.get(importId) !== false;
  return { match: { sessionId: importId, dirUri: importDir }, isCommitted };
}

/** Whether the plug-in's session still waits for its first commit. */
function isOpen(sessionId: string, { summary, turns }: SessionDetail, ctx: ActiveSyncContext): boolean {
  const isCommitted = ctx.remoteSessionCommitStates.get(sessionId);
  if (isCommitted !== undefined) return !isCommitted;
  const { captureRecorded, capturedSinceCommit = 0 } = turns.at(-1)!.commit;
  return (
    ctx.matchesLocalHook &&
    !summary.committed &&
    captureRecorded === true &&
    capturedSinceCommit > 0 &&
    sessionId === deriveLiveSessionId(summary.agentId, summary.id)
  );
}

function matchOf(
  { summary, turns }: SessionDetail,
  { remoteSessionDirs }: ActiveSyncContext,
  record?: SessionSyncRecord,
): RemoteSessionMatch | undefined {
  return matchRemoteSessionDir({
    agentId: summary.agentId,
    sessionId: summary.id,
    remoteSessionDirs,
    remoteSessionId: record?.remoteSessionId ?? turns.at(-1)!.commit.remoteSessionId,
  });
}

function harnessSessionUri(detail: SessionDetail, ctx: ActiveSyncContext): string | undefined {
  if (!ctx.target.connected) return undefined;
  const sessionId = extractKnownHollowmereSessionId(detail);
  return (
    extractKnownHollowmereSessionUri(detail) ??
    (sessionId && ctx.remoteSessionDirs.get(sessionId)) ??
    undefined
  );
}
