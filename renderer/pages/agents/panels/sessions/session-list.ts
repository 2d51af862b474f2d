import { isPendingSession } from '@renderer/agent-model/agent-metrics';
import { recentUncommittedIds } from '@renderer/agent-model/pending-assets';
import type { ListView } from '@renderer/pages/agents/hub-view';
import { matchesFilter, matchesQuery } from '@renderer/pages/agents/panels/list-filter';
import type { SessionSummary } from '@shared/sessions';

export interface SessionList {
  shown: SessionSummary[];
  selectableIds: string[];
  pendingCount: number;
  /** The uncommitted sessions of the last seven days. */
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
    ({ committed, title, projectName }) =>
      matchesFilter(filter, committed) && matchesQuery(query, [title, projectName]),
  );
  // `recent` holds only the ids of uncommitted sessions, so it can't be searched or match the "synced"
  // filter.
  const reached = filter !== 'synced' && !query.trim() ? recent : null;
  const inReach = new Set([...shown.map(({ id }) => id), ...(reached ?? [])]);
  return {
    shown,
    selectableIds: shown.filter(isSelectableSession).map(({ id }) => id),
    pendingCount: shown.filter(isPendingSession).length,
    proposedIds: reached ?? recentUncommittedIds(shown, now),
    tickedIds: tickedIds.filter((id) => inReach.has(id)),
  };
}
