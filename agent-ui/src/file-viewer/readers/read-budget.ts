import { ResourceReadLimitError } from './reader-errors';

export interface PreviewReadLimits {
  maxMainBytes: number;
  maxResourceBytes?: number;
  maxTotalBytes?: number;
}

/** The bytes that all readers of one preview may read together. Readers report cumulative counts. */
export class PreviewReadBudget {
  readonly #charged = new WeakMap<object, number>();
  #remaining: number;

  constructor(maxTotalBytes = Infinity) {
    this.#remaining = maxTotalBytes;
  }

  /** Returns what reading `count` bytes adds to the reader's charge; throws if that does not fit. */
  assertCanRead(reader: object, count: number): number {
    const increase = Math.max(0, count - (this.#charged.get(reader) ?? 0));
    if (increase > this.#remaining) throw new ResourceReadLimitError();
    return increase;
  }

  charge(reader: object, count: number): void {
    const increase = this.assertCanRead(reader, count);
    if (increase === 0) return;
    this.#remaining -= increase;
    this.#charged.set(reader, count);
  }
}

/** One file's share of the limits: its own maximum, and its charge against the shared budget. */
export class ReadAllowance {
  /** The limit that the size policy arms. A download ignores it. */
  readLimit: number | false = false;
  #budget: PreviewReadBudget | undefined;
  #maxBytes = Infinity;
  #highestCount = 0;

  get isBound(): boolean {
    return this.#budget !== undefined;
  }

  /** Also charges what was read before, such as the head that chose the adapter. */
  bind(budget: PreviewReadBudget, maxBytes = Infinity): void {
    this.#budget = budget;
    this.#maxBytes = maxBytes;
    this.charge(this.#highestCount);
  }

  assertWithinMaximum(length: number): void {
    if (length > this.#maxBytes) throw new ResourceReadLimitError();
  }

  assertCanRead(length: number): void {
    this.assertWithinMaximum(length);
    this.#budget?.assertCanRead(this, length);
  }

  charge(count: number): void {
    this.assertWithinMaximum(count);
    this.#budget?.charge(this, count);
    this.#highestCount = Math.max(this.#highestCount, count);
  }
}
