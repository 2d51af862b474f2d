/** What React's external stores, and every other observer, need of a source. */
export interface Observable<T> {
  subscribe(listener: () => void): () => void;
  /** The same value until the next change. */
  getSnapshot(): T;
}

export class ValueStore<T> implements Observable<T> {
  readonly #listeners = new Set<() => void>();
  #value: T;

  constructor(value: T) {
    this.#value = value;
  }

  readonly getSnapshot = (): T => this.#value;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  set(value: T): void {
    this.#value = value;
    for (const listener of [...this.#listeners]) listener();
  }
}
