/** The place of one file's text in the cache. */
export interface BodyCacheEntry {
  read(): string | undefined;
  write(body: string): void;
}

export type BodyCache = (uri: string, updatedAt: string) => BodyCacheEntry;

const MAX_ENTRIES = 12;
const MAX_AGE_MS = 30_000;
const MAX_LENGTH = 131_072;

/** Keeps a few small texts for a short time, so that going back and forth between files is instant. */
export function createBodyCache(): BodyCache {
  const bodies = new Map<string, { body: string; storedAt: number }>();
  return (uri, updatedAt) => {
    const key = JSON.stringify([uri, updatedAt]);
    return {
      read() {
        const stored = bodies.get(key);
        if (stored && performance.now() - stored.storedAt > MAX_AGE_MS) bodies.delete(key);
        return bodies.get(key)?.body;
      },
      write(body) {
        if (body.length > MAX_LENGTH) return;
        bodies.delete(key);
        const [oldest] = bodies.keys();
        if (oldest && bodies.size >= MAX_ENTRIES) bodies.delete(oldest);
        bodies.set(key, { body, storedAt: performance.now() });
      },
    };
  };
}
