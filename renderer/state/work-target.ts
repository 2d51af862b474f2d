import type { BatchSnapshot } from '@shared/batch';

/** Tells whether work that reports back began under the connection and machine that are in use now. */
export class WorkTarget {
  #changes = 0;
  readonly #jobs = new Map<string, () => boolean>();

  change(): void {
    this.#changes++;
  }

  /** The function given is asked when the work is done. */
  begin(): () => boolean {
    const begun = this.#changes;
    return () => begun === this.#changes;
  }

  /**
   * Whether a job's progress is news for the lists on screen. A job that is over when it is first heard of
   * ended before they were loaded, and an end is told again to every new subscriber.
   */
  isNews({ jobId, status }: Pick<BatchSnapshot, 'jobId' | 'status'>): boolean {
    const isRunning = status === 'running';
    const isCurrent = this.#jobs.get(jobId) ?? (isRunning ? this.begin() : never);
    this.#jobs.set(jobId, isRunning ? isCurrent : never);
    return isCurrent();
  }
}

const never = () => false;
