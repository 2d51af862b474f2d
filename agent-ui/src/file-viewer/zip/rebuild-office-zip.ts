import { readCentralDirectory, type ZipEntryInfo } from './central-directory';
import { extractEntry } from './extract-entry';
import { translatePart, type XmlTranslation } from './translate-part';
import { type StoredEntry, writeStoredZip } from './write-stored-zip';
import type { Bytes } from './zip-format';

/** Lists the files of a Word or PowerPoint archive, without its directories. */
export function listOfficeEntries(archive: Bytes): ZipEntryInfo[] {
  const entries = readCentralDirectory(archive, { allowTrailingBytes: true });
  return entries.filter((entry) => !entry.normalizedName.endsWith('/'));
}

/**
 * Unpacks the entries and writes them, translated for the renderer, into a new, uncompressed archive. The
 * renderers' own ZIP reader trusts the declared sizes, so it gets only this archive, in which they are true.
 * `files` are the entries as they were in the document.
 */
export async function rebuildOfficeZip(
  archive: Bytes,
  entries: ZipEntryInfo[],
  translation: XmlTranslation,
  signal?: AbortSignal,
) {
  const files: StoredEntry[] = [];
  for (const entry of entries) {
    files.push({ name: entry.normalizedName, data: await extractEntry(archive, entry), crc32: entry.crc32 });
    signal?.throwIfAborted();
  }
  return { files, rebuilt: writeStoredZip(files.map((file) => translatePart(file, translation))) };
}
