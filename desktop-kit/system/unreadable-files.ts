type Listener = (path: string) => void;

/** Our own files that exist but can't be used, so that what they hold is missing. */
class UnreadableFiles {
  readonly #paths = new Set<string>();
  readonly #listeners = new Set<Listener>();

  report(path: string): void {
    if (this.#paths.has(path)) return;
    this.#paths.add(path);
    for (const listener of this.#listeners) listener(path);
  }

  /** Also calls the listener for the files found before. Returns a function that unsubscribes. */
  watch(listener: Listener): () => void {
    for (const path of this.#paths) listener(path);
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }
}

export const unreadableFiles = new UnreadableFiles();
