import { wait } from '@shared/wait';

/** Lets a long loop give way to the event loop: `if (slice.isUsedUp) await slice.pause()`. */
export class TimeSlice {
  readonly #signal: AbortSignal;
  readonly #budgetMs: number;
  #start = performance.now();

  constructor(signal: AbortSignal, budgetMs = 25) {
    this.#signal = signal;
    this.#budgetMs = budgetMs;
  }

  get isUsedUp(): boolean {
    return performance.now() - this.#start >= this.#budgetMs;
  }

  /** Starts the next slice. Throws if the signal has aborted in the meantime. */
  async pause(): Promise<void> {
    await wait();
    this.#signal.throwIfAborted();
    this.#start = performance.now();
  }
}
