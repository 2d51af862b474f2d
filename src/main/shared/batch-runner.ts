import { randomUUID } from 'node:crypto';
import type { BatchDomain, BatchItemDetails, BatchItemState, BatchSnapshot } from '@shared/batch';
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { throttled } from '@shared/throttled';
import { thrownMessage } from '@shared/thrown-values';
import { raceWithTimeout } from './race-with-timeout';

export interface BatchItem<T> {
  id: string;
  label: string;
  data: T;
}

export interface BatchItemOutcome extends BatchItemDetails {
  status: 'succeeded' | 'skipped' | 'failed';
}

export type BatchWorker<T> = (item: BatchItem<T>, signal: AbortSignal) => Promise<BatchItemOutcome>;

export interface BatchJob<T> {
  items: readonly BatchItem<T>[];
  /** The SSH machine that has the items, or null for this computer. */
  machine?: { name: string } | null;
  concurrency: number;
  worker: BatchWorker<T>;
  throttleMs?: number;
}

export interface BatchJobOptions<T> extends BatchJob<T> {
  domain: BatchDomain;
  signal?: AbortSignal;
  onProgress?: (snapshot: BatchSnapshot) => void;
}

const DEFAULT_THROTTLE_MS = 150;
const CANCELLED = '已取消';
// How long running items may take to finish when the application quits.
const LAST_RESPONSES_MS = 1000;

/** Runs every item through the worker, a few at a time, and reports progress. */
export async function runBatchJob<T>(options: BatchJobOptions<T>): Promise<BatchSnapshot> {
  const { items, worker, onProgress, signal = new AbortController().signal } = options;
  const concurrency = Math.max(1, Math.min(Math.trunc(options.concurrency) || 1, items.length));
  const states: BatchItemState[] = items.map(({ id, label }) => ({ id, label, status: 'pending' }));
  // The system clock can be set while the job runs.
  const started = performance.now();
  const job = {
    jobId: randomUUID().slice(0, 12),
    domain: options.domain,
    machineName: options.machine?.name,
    concurrency,
    startedAt: new Date().toISOString(),
  };

  const progress = throttled(options.throttleMs ?? DEFAULT_THROTTLE_MS, () =>
    onProgress?.({ ...job, status: 'running', ...countStates(states) }),
  );
  if (items.length) progress.publish();

  await forEachConcurrently(items, concurrency, async (item, index) => {
    if (signal.aborted) return;
    const state = states[index]!;
    state.status = 'running';
    if (onProgress) progress.request();
    Object.assign(state, await runItem(item, worker, signal));
    if (onProgress) progress.request();
  });

  progress.stop();
  const cancelled = signal.aborted;
  for (const state of states) {
    if (state.status === 'pending' || state.status === 'running') {
      state.status = 'cancelled';
      state.message ||= CANCELLED;
    }
  }
  const last: BatchSnapshot = {
    ...job,
    status: cancelled ? 'cancelled' : 'completed',
    ...countStates(states),
    finishedAt: new Date().toISOString(),
    durationMs: Math.round(performance.now() - started),
  };
  onProgress?.(last);
  return last;
}

/** Runs one batch job at a time for a domain and publishes its progress to subscribers. */
export class DomainBatchChannel {
  #latest: BatchSnapshot | null = null;
  #active: AbortController | null = null;
  /** Includes replaced jobs that are still finishing. */
  #running = new Set<Promise<BatchSnapshot>>();
  #listeners = new Set<(snapshot: BatchSnapshot) => void>();

  constructor(readonly domain: BatchDomain) {}

  /** Cancels the running job, without waiting for it, and starts this one. */
  async run<T>(job: BatchJob<T>): Promise<BatchSnapshot> {
    this.#active?.abort();
    const active = new AbortController();
    this.#active = active;
    const running = runBatchJob({
      ...job,
      domain: this.domain,
      signal: active.signal,
      onProgress: (snapshot) => this.#publish(snapshot),
    });
    this.#running.add(running);
    try {
      return await running;
    } finally {
      this.#running.delete(running);
      if (this.#active === active) this.#active = null;
    }
  }

  /** Called on quit: cancels the job and gives running items a moment to finish. */
  async stop(): Promise<void> {
    this.cancel();
    await raceWithTimeout(Promise.allSettled(this.#running), LAST_RESPONSES_MS);
  }

  cancel(): { ok: boolean } {
    this.#active?.abort();
    return { ok: this.#active !== null };
  }

  subscribe(listener: (snapshot: BatchSnapshot) => void): () => void {
    this.#listeners.add(listener);
    if (this.#latest) listener(this.#latest);
    return () => this.#listeners.delete(listener);
  }

  getSnapshot(): BatchSnapshot | null {
    return this.#latest;
  }

  isRunning(): boolean {
    return this.#active !== null;
  }

  #publish(snapshot: BatchSnapshot): void {
    this.#latest = snapshot;
    for (const listener of this.#listeners) listener(snapshot);
  }
}

async function runItem<T>(
  item: BatchItem<T>,
  worker: BatchWorker<T>,
  signal: AbortSignal,
): Promise<Partial<BatchItemState>> {
  try {
    const outcome = await worker(item, signal);
    if (outcome.status === 'failed' && signal.aborted) return { status: 'cancelled', message: CANCELLED };
    return outcome;
  } catch (error) {
    if (signal.aborted) return { status: 'cancelled', message: CANCELLED };
    return { status: 'failed', message: thrownMessage(error) };
  }
}

function countStates(states: readonly BatchItemState[]) {
  const count = (status: BatchItemState['status']) =>
    states.filter((state) => state.status === status).length;
  const [succeeded, skipped, failed, cancelled] = [
    count('succeeded'),
    count('skipped'),
    count('failed'),
    count('cancelled'),
  ];
  return {
    total: states.length,
    succeeded,
    skipped,
    failed,
    cancelled,
    running: count('running'),
    completed: succeeded + skipped + failed + cancelled,
    items: states.map((state) => ({ ...state })),
  };
}
