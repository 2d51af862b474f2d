import { strToU8, zipSync } from 'fflate';
import { ContentResource } from '../../readers/content-resource';
import { readCentralDirectory } from '../central-directory';
import { findEndOfCentralDirectory } from '../end-record';
import type { Bytes } from '../zip-format';

export function zipOf(files: Record<string, string | Uint8Array>): Bytes {
  const entries = Object.entries(files).map(([name, data]) => [
    name,
    typeof data === 'string' ? strToU8(data) : data,
  ]);
  return new Uint8Array(zipSync(Object.fromEntries(entries)));
}

/** Where each field lies in the local and in the central header. */
const FIELDS = { flags: [6, 8], crc: [14, 16], size: [22, 24] } as const;

/** Overwrites a field in both headers of the archive's first entry. */
export function forgeFirstEntry(archive: Bytes, field: keyof typeof FIELDS, value: number): Bytes {
  const view = new DataView(archive.buffer);
  const local = readCentralDirectory(archive)[0]!.localHeaderOffset + FIELDS[field][0];
  const central = findEndOfCentralDirectory(archive).centralDirectoryOffset + FIELDS[field][1];
  for (const offset of [local, central]) {
    if (field === 'flags') view.setUint16(offset, value, true);
    else view.setUint32(offset, value, true);
  }
  return archive;
}

export const COMPOUND_FILE = Uint8Array.of(0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1);

export const contentOf = (bytes: Bytes, name = 'file') => new ContentResource({ kind: 'bytes', bytes, name });
