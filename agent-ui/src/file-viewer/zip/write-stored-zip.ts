import { type Bytes, FLAGS, LENGTHS, SIGNATURES } from './zip-format';

export interface StoredEntry {
  name: string;
  data: Uint8Array;
  crc32: number;
}

const ZIP_VERSION = 20;

/** Writes an archive without compression, extra fields or comments. Fields that aren't set stay zero. */
export function writeStoredZip(entries: readonly StoredEntry[]): Bytes {
  const encoder = new TextEncoder();
  let directoryOffset = 0;
  let directorySize = 0;
  const records = entries.map(({ name, data, crc32 }) => {
    const record = { nameBytes: encoder.encode(name), data, crc32, offset: directoryOffset };
    directoryOffset += LENGTHS.localHeader + record.nameBytes.length + data.length;
    directorySize += LENGTHS.centralHeader + record.nameBytes.length;
    return record;
  });

  const archive = new Uint8Array(directoryOffset + directorySize + LENGTHS.endRecord);
  const view = new DataView(archive.buffer);
  const u16 = (offset: number, value: number) => view.setUint16(offset, value, true);
  const u32 = (offset: number, value: number) => view.setUint32(offset, value, true);

  let central = directoryOffset;
  for (const { nameBytes, data, crc32, offset } of records) {
    // Both headers hold the same run of fields, from "version needed" to the name's length.
    for (const fields of [offset + 4, central + 6]) {
      u16(fields, ZIP_VERSION);
      u16(fields + 2, FLAGS.utf8Name);
      u32(fields + 10, crc32);
      u32(fields + 14, data.length);
      u32(fields + 18, data.length);
      u16(fields + 22, nameBytes.length);
    }
    u32(offset, SIGNATURES.localHeader);
    archive.set(nameBytes, offset + LENGTHS.localHeader);
    archive.set(data, offset + LENGTHS.localHeader + nameBytes.length);
    u32(central, SIGNATURES.centralHeader);
    u16(central + 4, ZIP_VERSION);
    u32(central + 42, offset);
    archive.set(nameBytes, central + LENGTHS.centralHeader);
    central += LENGTHS.centralHeader + nameBytes.length;
  }

  u32(central, SIGNATURES.endRecord);
  u16(central + 8, records.length);
  u16(central + 10, records.length);
  u32(central + 12, directorySize);
  u32(central + 16, directoryOffset);
  return archive;
}
