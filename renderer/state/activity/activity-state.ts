import type { BatchSnapshot } from '@shared/batch';
import type { SessionDetail, SessionSummary } from '@shared/sessions';

/** An agent's id, or "all". */
export type AgentFilter = string;

export interface ActivityState {
  /** The first page of the current filter. */
  sessions: SessionSummary[];
  selectedSessionId: string | null;
  sessionDetail: SessionDetail | null;
  sessionAgentFilter: AgentFilter;
  /** These two are updated by every page of either list. */
  sessionCountsByAgent: Record<string, number>;
  sessionLatestUpdatedAtByAgent: Record<string, number>;
  sessionBatch: BatchSnapshot | null;
  /** Why the machine's sessions can't be read now. The lists then hold what was read before. */
  sessionFailure: string | undefined;
  /** Why sessions of single agents can't be read. */
  sessionFailuresByAgent: Record<string, string>;
  /** The list of the agents page, which grows page by page. */
  hubSessions: SessionSummary[];
  /** Null until that list has been loaded. */
  hubSessionAgentFilter: AgentFilter | null;
  hubSessionHasMore: boolean;
  hubSessionNextOffset: number;
  loadingActivity: boolean;
  loadingDetail: boolean;
  loadingHubSessions: boolean;
  loadingMoreHubSessions: boolean;
}

export const createActivityState = (): ActivityState => ({
  sessions: [],
  selectedSessionId: null,
  sessionDetail: null,
  sessionAgentFilter: 'all',
  sessionCountsByAgent: {},
  sessionLatestUpdatedAtByAgent: {},
  sessionBatch: null,
  sessionFailure: undefined,
  sessionFailuresByAgent: {},
  hubSessions: [],
  hubSessionAgentFilter: null,
  hubSessionHasMore: false,
  hubSessionNextOffset: 0,
  loadingActivity: false,
  loadingDetail: false,
  loadingHubSessions: false,
  loadingMoreHubSessions: false,
});
