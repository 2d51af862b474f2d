import type { SessionDetail } from '@shared/sessions';
import {
  extractKnownHollowmereSessionId,
  extractKnownHollowmereSessionUri,
} from '../harness/known-server-session';
import { deriveImportSessionId, deriveKxSessionIdCandidates } from '../ids/server-session-ids';
import type { DiffSearch } from '../server/commit-diff';
import { OWN_SESSIONS_URI } from '../server/server-sessions';
import type { ActiveSyncContext } from './active-sync-context';
import { findListed } from './commit-state';
import { latestRecordOf } from './held-state';

/** Where the server may have the directory of a session. */
export interface DirectorySearch {
  /** The directory, when a listing has already shown it. */
  listed?: string;
  candidates: string[];
  /** Used while the server is unreachable. */
  fallback?: string;
}

const MAX_CANDIDATE_IDS = 6;
const OLD_SESSIONS_URI = 'halvet://session/';

export function directorySearchOf(detail: SessionDetail, ctx: ActiveSyncContext): DirectorySearch {
  const { agentId, id: sessionId } = detail.summary;
  const { commit } = detail.turns.at(-1)!;
  const record = latestRecordOf(ctx, detail);
  const hollowmereKxSessionId = extractKnownHollowmereSessionId(detail);
  const harnessUri = extractKnownHollowmereSessionUri(detail);
  const remoteSessionId = record?.remoteSessionId ?? commit.remoteSessionId;
  const ids = deriveKxSessionIdCandidates({ agentId, sessionId, remoteSessionId, hollowmereKxSessionId });
  const knownId = record?.remoteSessionId ?? hollowmereKxSessionId;
  const candidates = [
    harnessUri,
    ...ids.slice(0, MAX_CANDIDATE_IDS).map((id) => OWN_SESSIONS_URI + id),
    ids[0] && OLD_SESSIONS_URI + ids[0],
  ];
  return {
    listed: findListed(ids, ctx)?.dirUri,
    candidates: [...new Set(candidates.filter((uri) => uri !== undefined))],
    fallback: harnessUri ?? (knownId && OWN_SESSIONS_URI + knownId),
  };
}

/** Returns undefined for a session with no known commit. */
export function diffSearchOf(
  detail: SessionDetail,
  ctx: ActiveSyncContext,
  resolvedId: string | undefined,
): DiffSearch | undefined {
  const { agentId, id: sessionId } = detail.summary;
  const { commit } = detail.turns.at(-1)!;
  const record = latestRecordOf(ctx, detail);
  if (!record && !resolvedId && !(commit.hookCommitted && ctx.matchesLocalHook)) return undefined;
  const knownIds = [record?.remoteSessionId, resolvedId, commit.remoteSessionId];
  const possibleIds = ctx.matchesLocalHook
    ? deriveKxSessionIdCandidates({ agentId, sessionId })
    : [deriveImportSessionId(agentId, sessionId)];
  return {
    known: {
      archiveUri: record?.archiveUri,
      memoryDiffUri: record?.memoryDiffUri,
      remoteSessionId: knownIds.find(Boolean),
    },
    taskId: record?.taskId,
    candidateIds: [...new Set([...knownIds, ...possibleIds].filter((id) => id !== undefined))],
  };
}
