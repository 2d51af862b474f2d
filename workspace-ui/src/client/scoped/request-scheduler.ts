import type { Query, QueryClient } from '@tanstack/react-query';
import type { ChangedUris } from './changed-uris';
import { QueryKeys, type RequestScope } from './request-scope';

type QueryCache = Pick<
  QueryClient,
  'cancelQueries' | 'invalidateQueries' | 'refetchQueries' | 'getQueryCache'
>;

/** The metadata of queries that are expensive to repeat. */
export interface RefreshableQueryMeta extends Record<string, unknown> {
  /** Returns false if the query needn't be repeated now, although it is marked stale. */
  needsRefresh(changed: ChangedUris): boolean;
}

const REFRESH_DELAY_MS = 1000;

interface Job {
  limit: number;
  start(): void;
}

/** A request queue. It exists only while it has running or waiting jobs. */
interface Lane {
  active: number;
  jobs: Job[];
}

/** Schedules the requests of all clients that share one query cache. */
export class RequestScheduler {
  readonly #queries: QueryCache;
  readonly #namespace = crypto.randomUUID();
  readonly #identities = new Map<string, string>();
  readonly #lanes = new Map<string, Lane>();
  /** The changes in each scope whose listings are about to be refreshed. */
  readonly #changes = new Map<string, ChangedUris[]>();

  constructor(queries: QueryCache) {
    this.#queries = queries;
  }

  /** Returns an opaque id that is equal for equal strings and reveals nothing else. */
  identity(text: string): string {
    const id = this.#identities.get(text) ?? `${this.#namespace}:${this.#identities.size + 1}`;
    this.#identities.set(text, id);
    return id;
  }

  /** Runs the job when its lane has room, in FIFO order. A job aborted while waiting never starts. */
  async run<T>(
    key: string,
    limit: number | undefined,
    job: () => Promise<T>,
    signal?: AbortSignal,
  ): Promise<T> {
    if (limit === undefined) return job();
    signal?.throwIfAborted();
    const lane = this.#lanes.get(key) ?? { active: 0, jobs: [] };
    this.#lanes.set(key, lane);
    await this.#enter(key, lane, limit, signal);
    try {
      signal?.throwIfAborted();
      return await job();
    } finally {
      lane.active--;
      this.#pump(key, lane);
    }
  }

  /** Cancels the scope's in-flight queries, which may be stale, and then refetches. */
  async invalidate(scope: RequestScope, changed: ChangedUris = []): Promise<void> {
    const queryKey = QueryKeys.scope(scope);
    const predicate = needsRefreshAfter([changed]);
    await this.#queries.cancelQueries({ queryKey, predicate }).catch(() => {});
    await this.#queries.invalidateQueries({ queryKey, refetchType: 'none' });
    await this.#queries.refetchQueries({ queryKey, predicate, type: 'active' }).catch(() => {});
  }

  /**
   * Refetches the scope's directory listings shortly, after work on the server has ended. Calls within a second
   * cause one refresh. Running fetches aren't cancelled but repeated, or a long directory might never load while
   * many tasks end.
   */
  refreshListings(scope: RequestScope, changed: ChangedUris = []): void {
    const key = JSON.stringify(scope);
    const waiting = this.#changes.get(key);
    if (waiting) {
      waiting.push(changed);
      return;
    }
    const changes = [changed];
    this.#changes.set(key, changes);
    setTimeout(() => {
      this.#changes.delete(key);
      void this.#refetchListings(scope, changes);
    }, REFRESH_DELAY_MS);
  }

  async #refetchListings(scope: RequestScope, changes: readonly ChangedUris[]): Promise<void> {
    const queryKey = QueryKeys.listings(scope);
    const needsRefresh = needsRefreshAfter(changes);
    const running = new Set<Query>(
      this.#queries.getQueryCache().findAll({ queryKey, fetchStatus: 'fetching', predicate: needsRefresh }),
    );
    const refetch = (predicate: (query: Query) => boolean) =>
      this.#queries
        .refetchQueries({ queryKey, predicate, type: 'active' }, { cancelRefetch: false })
        .catch(() => {});
    await this.#queries.invalidateQueries({ queryKey, refetchType: 'none' });
    await refetch(needsRefresh);
    if (running.size > 0) await refetch((query) => running.has(query));
  }

  #enter(key: string, lane: Lane, limit: number, signal?: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      const job: Job = {
        limit,
        start: () => {
          signal?.removeEventListener('abort', leave);
          resolve();
        },
      };
      const leave = () => {
        lane.jobs.splice(lane.jobs.indexOf(job), 1);
        reject(signal?.reason);
        this.#pump(key, lane);
      };
      signal?.addEventListener('abort', leave, { once: true });
      lane.jobs.push(job);
      this.#pump(key, lane);
    });
  }

  #pump(key: string, lane: Lane): void {
    for (let next = lane.jobs[0]; next && lane.active < next.limit; next = lane.jobs[0]) {
      lane.jobs.shift();
      lane.active++;
      next.start();
    }
    if (lane.active === 0 && lane.jobs.length === 0) this.#lanes.delete(key);
  }
}

function needsRefreshAfter(changes: readonly ChangedUris[]) {
  return ({ meta }: Query): boolean => {
    const { needsRefresh } = (meta ?? {}) as Partial<RefreshableQueryMeta>;
    return !needsRefresh || changes.some((changed) => needsRefresh(changed));
  };
}

const schedulers = new WeakMap<QueryCache, RequestScheduler>();

/** Returns the scheduler of a query cache, so that all its users share lanes and ids. */
export function schedulerFor(queries: QueryCache): RequestScheduler {
  const scheduler = schedulers.get(queries) ?? new RequestScheduler(queries);
  schedulers.set(queries, scheduler);
  return scheduler;
}
