export interface ExpiringValue<T> {
  value: T;
  /** 0 means don't cache. */
  lifetimeMs: number;
}

/** A cache with a lifetime per value. Concurrent callers for a key share one request. */
export class ExpiringCache<T> {
  readonly #known = new Map<string, { value: T; expiresAt: number }>();
  readonly #running = new Map<string, Promise<ExpiringValue<T>>>();

  get(key: string): T | undefined {
    const known = this.#known.get(key);
    return known && performance.now() < known.expiresAt ? known.value : undefined;
  }

  /** Returns the last value, even if it has expired. */
  latest(key: string): T | undefined {
    return this.#known.get(key)?.value;
  }

  async find(key: string, ask: () => Promise<ExpiringValue<T>>): Promise<T> {
    const known = this.#known.get(key);
    if (known && performance.now() < known.expiresAt) return known.value;
    const question = this.#running.get(key) ?? ask();
    this.#running.set(key, question);
    try {
      const response = await question;
      // Don't store the result if the key was set or invalidated while the request ran.
      if (this.#running.get(key) === question) this.set(key, response);
      return response.value;
    } finally {
      if (this.#running.get(key) === question) this.#running.delete(key);
    }
  }

  set(key: string, { value, lifetimeMs }: ExpiringValue<T>): void {
    this.#running.delete(key);
    this.#known.set(key, { value, expiresAt: performance.now() + lifetimeMs });
  }

  /** Returns the unexpired entries whose keys have this prefix, with the prefix removed. */
  allOf(prefix: string): Map<string, T> {
    const found = new Map<string, T>();
    for (const [key, { value, expiresAt }] of this.#known) {
      if (key.startsWith(prefix) && performance.now() < expiresAt) found.set(key.slice(prefix.length), value);
    }
    return found;
  }

  delete(key: string): void {
    this.#running.delete(key);
    this.#known.delete(key);
  }

  /** Makes each `find` ask again, but keeps the values for `latest`. */
  expire(): void {
    this.#running.clear();
    for (const known of this.#known.values()) known.expiresAt = 0;
  }

  clear(): void {
    this.#running.clear();
    this.#known.clear();
  }
}
