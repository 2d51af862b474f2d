const PREVIEW_TIMEOUT_MS = 120_000;

/** Owns what one attempt at a preview opens. Its readers release themselves when the signal fires. */
export class PreviewTask {
  readonly #controller = new AbortController();
  readonly #onTimeout: () => void;
  #deadline: ReturnType<typeof setTimeout> | undefined;
  #disposePrepared: (() => void) | undefined;

  constructor(onTimeout: () => void) {
    this.#onTimeout = onTimeout;
  }

  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  get isActive(): boolean {
    return !this.signal.aborted;
  }

  startDeadline(): void {
    this.clearDeadline();
    if (this.isActive) this.#deadline = setTimeout(this.#onTimeout, PREVIEW_TIMEOUT_MS);
  }

  clearDeadline(): void {
    clearTimeout(this.#deadline);
  }

  /** Data that was prepared after the task stopped is disposed at once. */
  ownPrepared(dispose: () => void): void {
    if (this.isActive) this.#disposePrepared = dispose;
    else dispose();
  }

  stop(): void {
    this.clearDeadline();
    this.#controller.abort();
    // Deferred, so that the viewer unmounts before its data goes.
    if (this.#disposePrepared) queueMicrotask(this.#disposePrepared);
    this.#disposePrepared = undefined;
  }
}
