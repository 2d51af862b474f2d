import type { SessionDetail, SessionPage, SessionPageQuery } from '@shared/sessions';
import type { IndexedSessionFile } from './discovery/indexed-session-file';
import { SessionTally, type SummaryOf } from './session-tally';

/** A machine's logs, newest first, with the functions to read them. */
export interface SessionLogs {
  index: readonly IndexedSessionFile[];
  summaryOf: SummaryOf;
  /** Undefined stands for a log that the machine didn't return. It still counts. */
  parse(files: readonly IndexedSessionFile[]): Promise<(SessionDetail | null | undefined)[]>;
}

export interface ListedPage extends Omit<SessionPage, 'items' | 'failuresByAgent'> {
  details: SessionDetail[];
}

const DEFAULT_SESSION_PAGE_SIZE = 50;
const MAX_SESSION_PAGE_SIZE = 2000;
/**
 * How many logs are read beyond the free places on the page. Some logs turn out to have no session, and another
 * round takes longer than a few more logs.
 */
const SPARE_LOGS = 8;

/** Builds a page of sessions, reading no more logs than it needs. */
export async function listPage(logs: SessionLogs, query: SessionPageQuery): Promise<ListedPage> {
  const { index } = logs;
  const agentId = agentFilter(query.agentId);
  const limit = pageSize(query.limit);
  const tally = new SessionTally(index, logs.summaryOf);
  const details: SessionDetail[] = [];
  let next = Math.min(Math.max(Math.trunc(query.offset ?? 0), 0), index.length);
  const skipOthers = () => {
    while (next < index.length && !tally.isOfAgent(next, agentId)) next++;
  };
  const takeBatch = () => {
    const positions: number[] = [];
    const size = limit - details.length + SPARE_LOGS;
    for (skipOthers(); next < index.length && positions.length < size; skipOthers()) positions.push(next++);
    return positions;
  };

  while (details.length < limit) {
    const positions = takeBatch();
    if (positions.length === 0) break;
    const parsed = await logs.parse(positions.map((position) => index[position]!));
    for (const [i, position] of positions.entries()) {
      const detail = parsed[i];
      if (detail === undefined) continue;
      // Logs beyond the end of the page still update the counts.
      const counts = tally.place(position, detail?.summary ?? null);
      if (!detail || !counts || !tally.isOfAgent(position, agentId) || details.length === limit) continue;
      details.push(detail);
      if (details.length === limit) next = position + 1;
    }
  }
  skipOthers();
  return { details, ...tally.totals(), hasMore: next < index.length, nextOffset: next };
}

/** Returns undefined for "all agents". */
export function agentFilter(agentId: string | undefined): string | undefined {
  return agentId === 'all' ? undefined : agentId || undefined;
}

function pageSize(limit = 0): number {
  const size = Math.trunc(limit);
  return size > 0 ? Math.min(size, MAX_SESSION_PAGE_SIZE) : DEFAULT_SESSION_PAGE_SIZE;
}
