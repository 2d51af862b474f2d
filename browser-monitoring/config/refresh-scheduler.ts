const MIN_INTERVAL_MS = 600_000;

/** Repeats the settings request. A hidden page's timers run late, so it catches up when the page shows again. */
export class RefreshScheduler {
  readonly #refresh: (done: () => void) => void;
  #intervalMs?: number;
  #timer?: ReturnType<typeof setTimeout>;
  #dueAt?: number;
  #isRefreshing = false;

  constructor(refresh: (done: () => void) => void) {
    this.#refresh = refresh;
  }

  /** Anything but a positive number of seconds stops the refreshes. */
  arm(seconds = 0): void {
    this.cancel();
    if (!Number.isFinite(seconds) || seconds <= 0) return;
    this.#intervalMs = Math.max(MIN_INTERVAL_MS, seconds * 1000);
    document.addEventListener('visibilitychange', this.#catchUp);
    this.#schedule();
  }

  cancel(): void {
    clearTimeout(this.#timer);
    document.removeEventListener('visibilitychange', this.#catchUp);
    this.#intervalMs = undefined;
    this.#dueAt = undefined;
  }

  #schedule(): void {
    if (this.#intervalMs === undefined || this.#dueAt !== undefined) return;
    this.#dueAt = Date.now() + this.#intervalMs;
    this.#timer = setTimeout(() => this.#run(), this.#intervalMs);
  }

  readonly #catchUp = () => {
    if (document.visibilityState === 'visible' && Date.now() >= (this.#dueAt ?? Infinity)) this.#run();
  };

  #run(): void {
    clearTimeout(this.#timer);
    this.#dueAt = undefined;
    if (this.#isRefreshing) return;
    this.#isRefreshing = true;
    this.#refresh(() => {
      this.#isRefreshing = false;
      this.#schedule();
    });
  }
}
