// The browser has six connections to the page's host. One stays free for messages and the page's own files.
export const MAX_OPEN_DOWNLOADS = 3;
export const MAX_OPEN_UPLOADS = 2;

/** Lets only some of the exchanges of one kind have a connection at a time. */
export class ConnectionLimit {
  #open = 0;
  #waiting: (() => void)[] = [];

  constructor(private readonly limit: number) {}

  /** Resolves when a connection is free. It is given back when `released` fires. */
  async take(released: AbortSignal): Promise<void> {
    if (this.#open < this.limit) this.#open++;
    else await new Promise<void>((resolve) => this.#waiting.push(resolve));
    released.addEventListener('abort', () => {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#open--;
    });
  }
}
