type Step = () => unknown;

// Cookies get 2 s, the browser 3 s and then some to be ended.
const LIMIT_MS = 6000;

/** Ends what was started, once, whoever asks first: the user, the system or a fault. */
export class Shutdown {
  #steps: Step[] = [];
  #running = false;

  /** `last` runs when nothing else is left. */
  constructor(private readonly last: Step) {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.run());
  }

  /** Steps run side by side. */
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
