/** A subscribable value, compatible with React's `useSyncExternalStore`. */
export interface Observable<T> {
  subscribe(listener: () => void): () => void;
  /** Must return the same value until the next change. */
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
