/*
 * Turns the host's adapter list into three lookup maps, by file type, extension and MIME type. The
 * whole list is checked first, one adapter at a time, so indexing can rely on well-formed entries.
 * Keys are normalized before they are entered, and the list itself is kept in order for callers
 * that sniff content.
 */
import { mimeEssence } from '../readers/source-details';
import type { ViewerAdapter } from '../viewer-adapter';
import { checkAdapter } from './check-adapter';
import { normalizeExtension, normalizeFileType } from './file-types';

export interface AdapterRegistry {
  /** In registration order, which is also the order in which sniffers are asked. */
  adapters: readonly ViewerAdapter[];
  byFileType: ReadonlyMap<string, ViewerAdapter>;
  byExtension: ReadonlyMap<string, ViewerAdapter>;
  byMimeType: ReadonlyMap<string, ViewerAdapter>;
}

export interface WarningSettings {
  /** Warnings are written unless this is `production`. Defaults to the build's mode. */
  environment?: string;
  warn?(message: string): void;
}

/** Checks and indexes the adapters. Throws if one is invalid, or if two claim the same name or key. */
export function createAdapterRegistry(
  adapters: readonly ViewerAdapter[],
  settings?: WarningSettings,
): AdapterRegistry {
  if (adapters.length === 0) warnInDevelopment('[FileViewer] No adapters are registered.', settings);
  for (const [position, adapter] of adapters.entries()) {
    checkAdapter(adapter, position);
    // The search ends at this adapter at the latest, so it never reads the name of an entry that
    // checkAdapter has not passed. For names a, b, a the third finds index 0, below its position
    // 2, and throws.
    const first = adapters.findIndex(({ name }) => name === adapter.name);
    if (first < position) {
      throw new Error(
        `[FileViewer] Adapter name conflict "${adapter.name}" between adapters[${first}] and adapters[${position}].`,
      );
    }
    adapter.validate?.();
  }
  return {
    adapters,
    byFileType: indexBy(adapters, 'fileTypes', normalizeFileType),
    byExtension: indexBy(adapters, 'extensions', normalizeExtension),
    byMimeType: indexBy(adapters, 'mimeTypes', mimeEssence),
  };
}

export function warnInDevelopment(
  message: string,
  { environment = import.meta.env.MODE, warn = console.warn }: WarningSettings = {},
): void {
  if (environment !== 'production') warn(message);
}

function indexBy(
  adapters: readonly ViewerAdapter[],
  dimension: 'fileTypes' | 'extensions' | 'mimeTypes',
  normalize: (key: string) => string,
): Map<string, ViewerAdapter> {
  const index = new Map<string, ViewerAdapter>();
  for (const adapter of adapters) {
    for (const key of (adapter.match[dimension] ?? []).map(normalize)) {
      // One adapter may repeat a key, as with `md` and `MD`, but two may not share one. Since
      // `xlsx` and `csv` both normalize to `table`, two adapters that list one each conflict.
      const owner = index.get(key) ?? adapter;
      if (owner !== adapter) {
        throw new Error(
          `[FileViewer] Adapter match.${dimension} conflict for "${key}" between "${owner.name}" and "${adapter.name}".`,
        );
      }
      index.set(key, adapter);
    }
  }
  return index;
}
