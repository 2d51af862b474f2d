import { getTranslationRevision } from '@ui-base/language/ui-language';
import { isPlainObject, type PlainObject } from '@ui-base/records/plain-object';

/** A text table that is built once for all its readers, and anew after the texts have changed. */
export function memoCopy<T>(build: () => T): () => T {
  let built: { revision: number; copy: T } | undefined;
  return () => {
    const revision = getTranslationRevision();
    if (built?.revision !== revision) built = { revision, copy: build() };
    return built.copy;
  };
}

/** Labels as a host overrides them: one by one, also inside groups. */
export type LocaleCopyOverrides<T> = {
  [K in keyof T]?:
    | (T[K] extends Whole ? T[K] : T[K] extends object ? LocaleCopyOverrides<T[K]> : T[K])
    | null;
};

type Whole = readonly unknown[] | ((...values: never[]) => unknown);

/** Lists and functions are taken whole; an absent override keeps the default. */
export function mergeLocaleCopy<T extends object>(base: T, overrides?: LocaleCopyOverrides<T> | null): T {
  return mergeFields(base as PlainObject, (overrides ?? {}) as PlainObject) as T;
}

function mergeFields(base: PlainObject, overrides: PlainObject): PlainObject {
  const merged = { ...base };
  for (const [key, value] of Object.entries(overrides)) {
    if (value == null) continue;
    const own = merged[key];
    merged[key] = isPlainObject(own) && isPlainObject(value) ? mergeFields(own, value) : value;
  }
  return merged;
}
