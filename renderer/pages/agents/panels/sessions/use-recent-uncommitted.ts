import { keyAt, type WorkPlace } from '@renderer/pages/agents/work-place';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { BatchSnapshot } from '@shared/batch';
import type { SessionSummary } from '@shared/sessions';
import { useEffect, useState } from 'react';

export interface RecentQuestion {
  agentId: string;
  place: WorkPlace;
  sessions: SessionSummary[];
  sessionBatch: BatchSnapshot | null;
}

const DAYS = 7;

/** The agent's sessions of this week that aren't on the server, loaded here or not. Null while unknown. */
export function useRecentUncommitted(question: RecentQuestion): string[] | null {
  const { agentId, place, sessions, sessionBatch } = question;
  const key = keyAt(place, agentId);
  const [answer, setAnswer] = useState<{ key: string; ids: string[] }>();
  const ids = answer?.key === key ? answer.ids : null;

  // A running batch changes the sessions several times a second; its end tells the same at once.
  const isRunning = sessionBatch?.status === 'running';
  const lastBatch = isRunning ? null : sessionBatch;
  const seenSessions = isRunning ? null : sessions;
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever may have changed the answer asks again
  useEffect(() => {
    if (isRunning && ids) return;
    let isLatest = true;
    DesktopApi.activity.recentUncommitted({ agentId, days: DAYS }).then(
      (found) => isLatest && setAnswer({ key, ids: found.ids }),
      // The sessions that are loaded tell enough to go on.
      () => {},
    );
    return () => {
      isLatest = false;
    };
  }, [key, seenSessions, lastBatch]);
  return ids;
}
