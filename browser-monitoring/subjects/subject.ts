import { quietly } from '../core/failures';

/** May return a function, which is called later with the outcome, such as a request's response. */
export type Subscriber<Value, Later> = (value: Value) => ((later: Later) => void) | unknown;

/** Starts listening to the page. `attach` registers how to stop, and what a late subscriber is told. */
export type Source<Value, Later = never> = (
  next: (value: Value) => (later: Later) => void,
  attach: (teardown: () => void, replay?: (subscriber: Subscriber<Value, Later>) => void) => void,
) => void;

export type SubjectDefinition<Value, Later = never> = readonly [name: string, source: Source<Value, Later>];

export const NEVER_CLOSE = -1;
const IDLE_MS = 300_000;

/** An event source that monitors share. It closes for good when nobody has listened for a while. */
export class Subject<Value, Later = never> {
  readonly #subscribers = new Set<Subscriber<Value, Later>>();
  readonly #idleMs: number;
  readonly #onClose: (() => void)[];
  #replay?: (subscriber: Subscriber<Value, Later>) => void;
  #idleTimer?: ReturnType<typeof setTimeout>;
  #closed = false;

  constructor(source: Source<Value, Later>, onClose: () => void, idleMs = IDLE_MS) {
    this.#idleMs = idleMs;
    this.#onClose = [onClose];
    source(
      (value) => this.#emit(value),
      (teardown, replay) => {
        this.#onClose.unshift(teardown);
        this.#replay = replay;
      },
    );
  }

  subscribe(subscriber: Subscriber<Value, Later>): () => void {
    if (this.#closed) throw new Error('Observer is closed');
    clearTimeout(this.#idleTimer);
    this.#subscribers.add(subscriber);
    this.#replay?.(subscriber);
    return () => this.unsubscribe(subscriber);
  }

  unsubscribe(subscriber: Subscriber<Value, Later>): void {
    const wasLast = this.#subscribers.delete(subscriber) && !this.#subscribers.size;
    if (wasLast && this.#idleMs !== NEVER_CLOSE)
      this.#idleTimer = setTimeout(() => this.#close(), this.#idleMs);
  }

  #emit(value: Value): (later: Later) => void {
    const results = [...this.#subscribers].map((subscriber) => quietly(() => subscriber(value)));
    return (later) => {
      for (const result of results) if (typeof result === 'function') quietly(() => result(later));
    };
  }

  #close(): void {
    this.#closed = true;
    for (const callback of this.#onClose) quietly(callback);
  }
}
