import type { BatchSnapshot } from '@shared/batch';

/** Detects whether work began under the connection and machine that are active now. */
export class WorkTarget {
  #changes = 0;
  readonly #jobs = new Map<string, () => boolean>();
  /** By job, the number of changes when it was first seen running. */
  readonly #begun = new Map<string, number>();

  change(): void {
    this.#changes++;
  }

  /** Returns a function to call when the work is done, which checks that the target is unchanged. */
  begin(): () => boolean {
    const begun = this.#changes;
    return () => begun === this.#changes;
  }

  /**
   * Whether a job's progress should update the lists on screen. A job first seen as finished ended before
   * they loaded, and streams replay the last snapshot to every new subscriber.
   */
  shouldApply({ jobId, status }: Pick<BatchSnapshot, 'jobId' | 'status'>): boolean {
    const isRunning = status === 'running';
    const isCurrent = this.#jobs.get(jobId) ?? (isRunning ? this.begin() : never);
    this.#jobs.set(jobId, isRunning ? isCurrent : never);
    return isCurrent();
  }

  /** Marks a job that began before the last change. */
  marked(batch: BatchSnapshot): BatchSnapshot {
    const { jobId, status } = batch;
    if (status === 'running' && !this.#begun.has(jobId)) this.#begun.set(jobId, this.#changes);
    const isFromBefore = (this.#begun.get(jobId) ?? this.#changes) < this.#changes;
    return isFromBefore ? { ...batch, isFromBefore } : batch;
  }
}

/** After a change, the result of an earlier batch would read as one of the new lists. */
export const ifRunning = (batch: BatchSnapshot | null) => (batch?.status === 'running' ? batch : null);

const never = () => false;
