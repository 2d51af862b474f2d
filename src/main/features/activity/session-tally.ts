import type { SessionPage, SessionSummary } from '@shared/sessions';
import type { IndexedSessionFile } from './discovery/indexed-session-file';

/** Returns undefined for a log that isn't parsed yet, null for one without a session. */
export type SummaryOf = (file: IndexedSessionFile) => SessionSummary | null | undefined;

interface CountedLog {
  agentId: string;
  updatedAt: number;
}

/**
 * Counts the sessions of an index. Until a log is parsed, it counts for the agent in whose folder it was
 * found. A session that spans several logs counts once, for the newest.
 */
export class SessionTally {
  /** By position; undefined for a log that doesn't count. */
  readonly #counted: (CountedLog | undefined)[];
  /** The positions of the logs that count, by session id. */
  readonly #owners = new Map<string, number>();

  constructor(
    private readonly index: readonly IndexedSessionFile[],
    summaryOf: SummaryOf,
  ) {
    this.#counted = index.map(({ agentId, mtimeMs }) => ({ agentId, updatedAt: mtimeMs }));
    index.forEach((file, position) => {
      const summary = summaryOf(file);
      if (summary !== undefined) this.place(position, summary);
    });
  }

  /** Records the result of parsing a log. Returns whether the log counts. */
  place(position: number, summary: SessionSummary | null): boolean {
    const owner = summary ? this.#owners.get(summary.id) : undefined;
    if (!summary || (owner !== undefined && owner < position)) {
      this.#counted[position] = undefined;
      return false;
    }
    if (owner !== undefined) this.#counted[owner] = undefined;
    this.#owners.set(summary.id, position);
    const updatedAt = Math.max(
      this.index[position]!.mtimeMs,
      Date.parse(summary.updatedAt || summary.startedAt) || 0,
    );
    this.#counted[position] = { agentId: summary.agentId, updatedAt };
    return true;
  }

  /** With no `agentId`, matches every log that counts. */
  isOfAgent(position: number, agentId: string | undefined): boolean {
    const counted = this.#counted[position];
    return counted !== undefined && (!agentId || counted.agentId === agentId);
  }

  totals(): Pick<SessionPage, 'total' | 'countsByAgent' | 'latestUpdatedAtByAgent'> {
    const countsByAgent: Record<string, number> = {};
    const latestUpdatedAtByAgent: Record<string, number> = {};
    let total = 0;
    for (const counted of this.#counted) {
      if (!counted) continue;
      const { agentId, updatedAt } = counted;
      total++;
      countsByAgent[agentId] = (countsByAgent[agentId] ?? 0) + 1;
      latestUpdatedAtByAgent[agentId] = Math.max(latestUpdatedAtByAgent[agentId] ?? 0, updatedAt);
    }
    return { total, countsByAgent, latestUpdatedAtByAgent };
  }
}
