import type { QueryClient } from '@tanstack/react-query';
import { QueryKeys, type RequestScope } from './request-scope';

type QueryCache = Pick<QueryClient, 'cancelQueries' | 'invalidateQueries'>;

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
  async invalidate(scope: RequestScope): Promise<void> {
    const filter = { queryKey: QueryKeys.scope(scope) };
    await this.#queries.cancelQueries(filter).catch(() => {});
    await this.#queries.invalidateQueries(filter).catch(() => {});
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

const schedulers = new WeakMap<QueryCache, RequestScheduler>();

/** Returns the scheduler of a query cache, so that all its users share lanes and ids. */
export function schedulerFor(queries: QueryCache): RequestScheduler {
  const scheduler = schedulers.get(queries) ?? new RequestScheduler(queries);
  schedulers.set(queries, scheduler);
  return scheduler;
}
