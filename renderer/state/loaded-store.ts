import { ValueStore } from '@ui-base/state/value-store';

type Change<T> = (value: T) => T;

/** A store whose fields load independently. A stale response never overwrites newer data. */
export class LoadedStore<S extends object> extends ValueStore<S> {
  readonly #loads: { [K in keyof S]?: Loads<S[K]> } = {};

  patch(changes: Partial<S>): void {
    this.set({ ...this.getSnapshot(), ...changes });
  }

  /** Applies changes from a stream or an action, superseding every load that started earlier. */
  applyLatest(changes: Partial<S>): void {
    for (const key of Object.keys(changes) as (keyof S)[]) this.#loadsOf(key).overtake();
    this.patch(changes);
  }

  /** Loads a field. Resolves to false if the response was stale and was discarded. */
  async load<K extends keyof S>(key: K, request: () => Promise<S[K]>): Promise<boolean> {
    const answer = await this.#loadsOf(key).run(request);
    if (answer) this.#put(key, answer.value);
    return answer !== null;
  }

  isLoading(key: keyof S): boolean {
    return this.#loadsOf(key).isRunning;
  }

  /** Changes part of a field, and reapplies the change to the responses of loads in flight. */
  amend<K extends keyof S>(key: K, change: Change<S[K]>): void {
    this.#loadsOf(key).amend(change);
    const value = this.getSnapshot()[key];
    const changed = change(value);
    if (changed !== value) this.#put(key, changed);
  }

  #put<K extends keyof S>(key: K, value: S[K]): void {
    this.set({ ...this.getSnapshot(), [key]: value });
  }

  #loadsOf<K extends keyof S>(key: K): Loads<S[K]> {
    this.#loads[key] ??= new Loads();
    return this.#loads[key];
  }
}

class Loads<T> {
  #lastTurn = 0;
  #shownTurn = 0;
  readonly #running = new Map<number, Change<T>[]>();

  /** Resolves to the response, or to null if newer data arrived first. */
  async run(request: () => Promise<T>): Promise<{ value: T } | null> {
    const turn = ++this.#lastTurn;
    const changes: Change<T>[] = [];
    this.#running.set(turn, changes);
    try {
      const answer = await request();
      if (turn < this.#shownTurn) return null;
      this.#shownTurn = turn;
      return { value: changes.reduce<T>((value, change) => change(value), answer) };
    } finally {
      this.#running.delete(turn);
    }
  }

  overtake(): void {
    this.#shownTurn = ++this.#lastTurn;
  }

  amend(change: Change<T>): void {
    for (const changes of this.#running.values()) changes.push(change);
  }

  /** Superseded loads don't count. */
  get isRunning(): boolean {
    return [...this.#running.keys()].some((turn) => turn > this.#shownTurn);
  }
}
