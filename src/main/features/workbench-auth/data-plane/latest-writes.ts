/** Ends an earlier write of a file, whose text must not arrive after the new one. The page that sent it may be gone. */
export class LatestWrites {
  readonly #running = new Map<string, AbortController>();

  /** `file` identifies the file at its server. A write that was cancelled on its way here ends no other. */
  async run<T>(file: string, signal: AbortSignal, write: (signal: AbortSignal) => Promise<T>): Promise<T> {
    if (signal.aborted) return write(signal);
    const replaced = new AbortController();
    this.#running.get(file)?.abort();
    this.#running.set(file, replaced);
    try {
      return await write(AbortSignal.any([signal, replaced.signal]));
    } finally {
      if (this.#running.get(file) === replaced) this.#running.delete(file);
    }
  }
}
