import { keyAt, type WorkPlace } from '@renderer/pages/agents/work-place';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { BatchSnapshot } from '@shared/batch';
import type { SessionSummary } from '@shared/sessions';
import { useEffect, useState } from 'react';

export interface RecentUncommittedQuery {
  agentId: string;
  place: WorkPlace;
  sessions: SessionSummary[];
  sessionBatch: BatchSnapshot | null;
}

const DAYS = 7;

/** Returns the agent's uncommitted sessions of the last seven days, loaded or not. Null while unknown. */
export function useRecentUncommitted(query: RecentUncommittedQuery): string[] | null {
  const { agentId, place, sessions, sessionBatch } = query;
  const key = keyAt(place, agentId);
  const [answer, setAnswer] = useState<{ key: string; ids: string[] }>();
  const ids = answer?.key === key ? answer.ids : null;

  // A running batch changes the sessions several times a second, so reload only when it ends.
  const isRunning = sessionBatch?.status === 'running';
  const lastBatch = isRunning ? null : sessionBatch;
  const seenSessions = isRunning ? null : sessions;
  // biome-ignore lint/correctness/useExhaustiveDependencies: extra dependencies trigger a refetch
  useEffect(() => {
    if (isRunning && ids) return;
    let isLatest = true;
    DesktopApi.activity.recentUncommitted({ agentId, days: DAYS }).then(
      (found) => isLatest && setAnswer({ key, ids: found.ids }),
      // On failure, fall back to the loaded sessions.
      () => {},
    );
    return () => {
      isLatest = false;
    };
  }, [key, seenSessions, lastBatch]);
  return ids;
}
