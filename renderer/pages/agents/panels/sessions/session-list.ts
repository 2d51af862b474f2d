import { isPendingSession, isSyncedSession, unknownReason } from '@renderer/agent-model/held-assets';
import { recentUncommittedIds } from '@renderer/agent-model/pending-assets';
import type { ListView } from '@renderer/pages/agents/hub-view';
import { countPending, matchesFilter, matchesQuery } from '@renderer/pages/agents/panels/list-filter';
import type { SessionSummary } from '@shared/sessions';

export interface SessionList {
  shown: SessionSummary[];
  selectableIds: string[];
  /** Null while the server can't say which sessions it has, or if `countPending` gives none. */
  pendingCount: number | null;
  /** The sessions of the last seven days that a sync would send or check. */
  proposedIds: string[];
  tickedIds: string[];
}

/** The daemon of the managed harness sends its own sessions. */
export const isSelectableSession = ({ agentId }: SessionSummary): boolean => agentId !== 'hollowmere';

/**
 * Applies the filter and search to sessions, and works out which ones a batch would commit. `recent` is the
 * main process's list for the last seven days, which includes sessions that aren't loaded.
 */
export function listSessions(
  sessions: SessionSummary[],
  { filter, query, tickedIds }: ListView,
  recent: string[] | null,
  now: number,
): SessionList {
  const shown = sessions.filter(
    ({ committed, held, title, projectName }) =>
      matchesFilter(filter, held?.state === 'unknown' ? undefined : committed) &&
      matchesQuery(query, [title, projectName]),
  );
  const loaded = new Set(sessions.map(({ id }) => id));
  // Only the ids of the others are known, so they can't be searched, and few of them match the "synced" filter.
  const unloaded =
    filter !== 'synced' && !query.trim() && recent ? recent.filter((id) => !loaded.has(id)) : [];
  const inReach = new Set([...shown.map(({ id }) => id), ...unloaded]);
  // Either the loaded sessions or `recent` may be out of date, and a sync skips what the server has.
  const uncommitted = new Set([...recentUncommittedIds(shown, now), ...(recent ?? [])]);
  return {
    shown,
    selectableIds: shown.filter(isSelectableSession).map(({ id }) => id),
    pendingCount:
      unknownReason(shown) === undefined ? countPending(shown, isPendingSession, isSyncedSession) : null,
    proposedIds: [...inReach].filter((id) => uncommitted.has(id)),
    tickedIds: tickedIds.filter((id) => inReach.has(id)),
  };
}
