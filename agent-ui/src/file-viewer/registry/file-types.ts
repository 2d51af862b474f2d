/*
 * Reduces spellings of file types and extensions to the one form used as a lookup key, so that
 * `DOCX` and `word` lead to the same adapter.
 */
import type { ViewerAdapter } from '../viewer-adapter';
import type { ViewerSource } from '../viewer-source';

const FILE_TYPE_ALIASES = new Map([
  ['model-3d', '3d'],
  ['docx', 'word'],
  ['pptx', 'powerpoint'],
]);
const TABLE_TYPES = ['xlsx', 'csv', 'tsv'];

export function normalizeFileType(fileType: string): string {
  const type = fileType.trim().toLowerCase();
  return TABLE_TYPES.includes(type) ? 'table' : (FILE_TYPE_ALIASES.get(type) ?? type);
}

export function normalizeExtension(extension: string): string {
  // One leading dot goes: `.MD` becomes `md`.
  return extension.trim().replace(/^\./, '').toLowerCase();
}

/** The source's explicit type if the adapter lists it, else the adapter's first type. */
export function currentFileType(adapter: ViewerAdapter, source: ViewerSource): string {
  const { fileTypes = [] } = adapter.match;
  const explicit = source.fileType?.toLowerCase() ?? '';
  // Table types are not folded here, so an explicit `csv` stays `csv` for an adapter that lists
  // it.
  const aliased = FILE_TYPE_ALIASES.get(explicit) ?? explicit;
  return fileTypes.includes(aliased) ? aliased : (fileTypes[0] ?? 'text');
}
