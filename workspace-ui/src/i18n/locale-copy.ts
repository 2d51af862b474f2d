import { getTranslationRevision } from '@ui-base/language/ui-language';
import { isPlainObject, type PlainObject } from '@ui-base/records/plain-object';

/** Memoises a text table, rebuilding it when the translations change. */
export function memoCopy<T>(build: () => T): () => T {
  let built: { revision: number; copy: T } | undefined;
  return () => {
    const revision = getTranslationRevision();
    if (built?.revision !== revision) built = { revision, copy: build() };
    return built.copy;
  };
}

/** A host's label overrides. Each label is optional, including those inside groups. */
export type LocaleCopyOverrides<T> = {
  [K in keyof T]?:
    | (T[K] extends Whole ? T[K] : T[K] extends object ? LocaleCopyOverrides<T[K]> : T[K])
    | null;
};

type Whole = readonly unknown[] | ((...values: never[]) => unknown);

/** Merges overrides into the defaults. Arrays and functions are replaced whole. */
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
