import { resolveActivityStrategyId } from '@shared/activity-strategy';
import type { SessionDetail } from '@shared/sessions';
import {
  extractKnownHollowmereSessionId,
  extractKnownHollowmereSessionUri,
} from '../harness/known-server-session';
import { extractKxSessionDirUri } from '../ids/server-session-ids';
import { OWN_SESSIONS_URI } from '../server/server-sessions';
import type { ActiveSyncContext } from './active-sync-context';
import { heldStateOf, serverSessionIds, standingRecordOf } from './held-state';

/** Marks a parsed session with what the connected server holds of it. */
export function applySyncToDetail(detail: SessionDetail, ctx: ActiveSyncContext): SessionDetail {
  const { summary, turns } = detail;
  const strategyId = summary.strategyId ?? resolveActivityStrategyId(summary.agentId);
  if (summary.agentId === 'hollowmere') {
    return { ...detail, kxSessionUri: harnessSessionUri(detail, ctx), summary: { ...summary, strategyId } };
  }
  const record = standingRecordOf(ctx, summary.id);
  const held = heldStateOf(detail, ctx);
  const committed = held.state === 'held';
  const listed = findListed(serverSessionIds(detail, record), ctx);

  const latest = turns.at(-1)!;
  const { commit } = latest;
  return {
    ...detail,
    kxSessionUri: sessionDirOf(record) ?? ((ctx.matchesLocalHook && sessionDirOf(commit)) || listed?.dirUri),
    summary: { ...summary, strategyId, committed, held },
    turns: turns.with(-1, {
      ...latest,
      commit: {
        ...commit,
        archiveName: commit.archiveName ?? archiveNameIn(record?.archiveUri),
        archiveUri: commit.archiveUri ?? record?.archiveUri,
        committed: commit.committed || record !== undefined || committed,
        committedAt: record?.committedAt ?? commit.committedAt,
        hookCommitted: commit.committed,
        memoryDiffUri: commit.memoryDiffUri ?? record?.memoryDiffUri,
        remoteSessionId: record?.remoteSessionId ?? commit.remoteSessionId ?? listed?.id,
        syncedToCurrentTarget: committed,
      },
    }),
  };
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

/** Returns the first of these server sessions that the server has listed. */
export function findListed(
  ids: readonly string[],
  { server }: ActiveSyncContext,
): { id: string; dirUri: string } | undefined {
  const sessions = server.listing?.sessions;
  const id = ids.find((each) => sessions?.has(each));
  if (id === undefined) return undefined;
  return { id, dirUri: extractKxSessionDirUri(sessions!.get(id)!.uri) ?? OWN_SESSIONS_URI + id };
}

function harnessSessionUri(detail: SessionDetail, ctx: ActiveSyncContext): string | undefined {
  if (!ctx.target.connected) return undefined;
  const sessionId = extractKnownHollowmereSessionId(detail);
  return (
    extractKnownHollowmereSessionUri(detail) ??
    (sessionId && findListed([sessionId], ctx)?.dirUri) ??
    undefined
  );
}
