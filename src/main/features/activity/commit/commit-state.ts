import { resolveActivityStrategyId } from '@shared/activity-strategy';
import type { SessionDetail } from '@shared/sessions';
import {
  extractKnownHollowmereSessionId,
  extractKnownHollowmereSessionUri,
} from '../harness/known-server-session';
import {
  deriveImportSessionId,
  deriveLiveSessionId,
  extractKxSessionDirUri,
} from '../ids/server-session-ids';
import { matchRemoteSessionDir, type RemoteSessionMatch } from '../server/session-tree';
import type { ActiveSyncContext } from './active-sync-context';
import { isSessionSyncUpToDate } from './sent-turns';
import { recordOf, type SessionSyncRecord } from './sync-records';

/**
 * Marks a parsed session as committed or not on the connected server. It is committed if our sync record
 * still matches it, if the agent's plug-in committed it to this server, or, when we have no record, if the
 * server lists it.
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

/** Returns the server session ids whose commit state has to be fetched. */
export function undecidedSessionIds(detail: SessionDetail, ctx: ActiveSyncContext): string[] {
  const { agentId, id, committed } = detail.summary;
  const isDecided = recordOf(ctx.syncRecords, id) !== undefined || (committed && ctx.matchesLocalHook);
  if (agentId === 'hollowmere' || isDecided) return [];
  const match = matchOf(detail, ctx);
  const importId = deriveImportSessionId(agentId, id);
  const ids = [match?.sessionId, importId && ctx.remoteSessionDirs.has(importId) ? importId : undefined];
  // The truncated server listing may have missed this session.
  if (!match && ctx.remoteSessionTreeHasMore) ids.push(deriveLiveSessionId(agentId, id), importId);
  return ids.filter((sessionId) => sessionId !== undefined);
}

export function archiveNameIn(uri: string | undefined): string | undefined {
  return uri?.split('/').findLast(Boolean);
}

/** Derives the session's directory from the URI of an archive or a memory diff. */
export function sessionDirOf(
  place: { archiveUri?: string; memoryDiffUri?: string } | undefined,
): string | undefined {
  return extractKxSessionDirUri(place?.archiveUri) ?? extractKxSessionDirUri(place?.memoryDiffUri);
}

/** Finds the server session that matches a local one, and whether it was committed. */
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
