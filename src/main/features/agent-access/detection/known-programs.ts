import { ExpiringCache } from '@main/shared/expiring-cache';
import { resolveBinary } from './find-program';

const KEPT_MS = 30_000;

/** Briefly caches program look-ups, including misses. */
export class KnownPrograms {
  readonly #known = new ExpiringCache<string | null>();

  find(command: string, excludeSuffixes: readonly string[], forceRefresh: boolean): Promise<string | null> {
    const key = [command, ...excludeSuffixes].join('|');
    if (forceRefresh) this.#known.delete(key);
    return this.#known.find(key, async () => ({
      value: await resolveBinary(command, { excludeSuffixes }),
      lifetimeMs: KEPT_MS,
    }));
  }

  /** To be called after an installation, which may have added a program. */
  forget(): void {
    this.#known.clear();
  }
}
