/*
 * Opens the readers for a preview and puts them under common byte limits. The mode picks the kind
 * of the main reader, while each extra resource gets a content reader and goes into a lookup map.
 * The limits come last, as binding needs the finished main reader and map; one budget object is
 * then handed to the content readers, so that their reads count against the same total.
 */
import type { ViewerResource, ViewerSource } from '../viewer-source';
import { ContentResource } from './content-resource';
import type { ReaderOptions } from './preview-resource';
import { PreviewReadBudget, type PreviewReadLimits } from './read-budget';
import { ReferenceResource } from './reference-resource';
import { sourceFileName } from './source-details';

export type ReaderMode = 'content-based' | 'reference-based';
export type PreviewReader = ContentResource | ReferenceResource;
export type ResourceMap = ReadonlyMap<string, ContentResource>;

export function createPreviewResource(
  source: ViewerSource,
  mode: ReaderMode,
  options?: ReaderOptions,
): PreviewReader {
  return mode === 'reference-based'
    ? new ReferenceResource(source, options)
    : new ContentResource(source, options);
}

/** Returns `reader` if it suits the mode; otherwise releases it and opens one of the other kind. */
export function adaptResourceToMode(
  reader: PreviewReader,
  mode: ReaderMode,
  signal: AbortSignal,
): PreviewReader {
  const currentMode = reader instanceof ReferenceResource ? 'reference-based' : 'content-based';
  if (currentMode === mode) return reader;
  reader.dispose();
  return createPreviewResource(reader.source, mode, { signal });
}

/** Each reader is entered under its key, and under its file name unless an earlier one has taken that. */
export function createResourceMap(
  resources: readonly ViewerResource[],
  options?: ReaderOptions,
): ResourceMap {
  const readers = new Map<string, ContentResource>();
  for (const { key, source } of resources) {
    const reader = new ContentResource(source, options);
    readers.set(key, reader);
    const name = sourceFileName(source);
    // A file name never displaces an entry, but a key does: if the first resource is named `b.png`
    // and the second has that key, `b.png` leads to the second.
    if (name && !readers.has(name)) readers.set(name, reader);
  }
  return readers;
}

export function bindPreviewReadLimits(
  main: PreviewReader,
  resources: ResourceMap,
  limits: PreviewReadLimits,
): void {
  const { maxMainBytes, maxResourceBytes, maxTotalBytes } = limits;
  for (const limit of [maxMainBytes, maxResourceBytes, maxTotalBytes]) {
    // Undefined passes here, but 0, 1.5, NaN and Infinity throw.
    if (limit !== undefined && !(Number.isSafeInteger(limit) && limit > 0)) {
      throw new RangeError('Preview read limits must be positive safe integers.');
    }
  }
  if (maxMainBytes === undefined) throw new RangeError('maxMainBytes is required.');

  const budget = new PreviewReadBudget(maxTotalBytes);
  // A reference reader hands out a URL and reads no bytes, so it has nothing to bind.
  if (main instanceof ContentResource) main.bindReadLimits(budget, maxMainBytes);
  // The map can hold one reader under both key and file name; the Set binds it once.
  for (const reader of new Set(resources.values())) reader.bindReadLimits(budget, maxResourceBytes);
}
