import type { BatchSnapshot } from '@shared/batch';

interface Job {
  /** The number of changes when it was first seen running. */
  begun: number;
  hasEnded: boolean;
}

/** Detects whether work began under the connection and machine that are active now. */
export class WorkTarget {
  #changes = 0;
  readonly #jobs = new Map<string, Job>();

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
  shouldApply(batch: BatchSnapshot): boolean {
    const job = this.#jobOf(batch);
    if (!job || job.hasEnded) return false;
    job.hasEnded = batch.status !== 'running';
    return job.begun === this.#changes;
  }

  /** Marks a job that began before the last change. */
  marked(batch: BatchSnapshot): BatchSnapshot {
    const { begun = this.#changes } = this.#jobOf(batch) ?? {};
    return begun < this.#changes ? { ...batch, isFromBefore: true } : batch;
  }

  /** Returns undefined for a job that was never seen running. */
  #jobOf({ jobId, status }: BatchSnapshot): Job | undefined {
    if (status === 'running' && !this.#jobs.has(jobId)) {
      this.#jobs.set(jobId, { begun: this.#changes, hasEnded: false });
    }
    return this.#jobs.get(jobId);
  }
}
