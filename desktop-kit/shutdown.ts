type Step = () => unknown;

// Allows 2 s for cookies, 3 s for the browser, and some time to kill it.
const LIMIT_MS = 6000;

/** Runs the shutdown steps once, whether triggered by the user, the system or an error. */
export class Shutdown {
  #steps: Step[] = [];
  #running = false;

  /** `last` runs after all other steps. */
  constructor(private readonly last: Step) {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.run());
  }

  get isRunning(): boolean {
    return this.#running;
  }

  /** Steps run concurrently. */
  add(step: Step): void {
    this.#steps.push(step);
  }

  async run(exitCode = 0): Promise<void> {
    if (this.#running) return;
    this.#running = true;
    setTimeout(() => this.#exit(exitCode), LIMIT_MS).unref();
    await Promise.allSettled(this.#steps.map(async (step) => step()));
    this.#exit(exitCode);
  }

  #exit(code: number): void {
    this.last();
    process.exit(code);
  }
}
