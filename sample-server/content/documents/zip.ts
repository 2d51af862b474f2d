import { zipSync } from 'fflate';

export interface ZipEntry {
  name: string;
  content: string | Uint8Array;
}

// One date for all: the same content always gives the same archive.
const MADE = { mtime: new Date(2024, 0, 1) };

/** The entries in the order given, which office formats care about. */
export function zip(entries: ZipEntry[]): Uint8Array {
  return zipSync(Object.fromEntries(entries.map(({ name, content }) => [name, Buffer.from(content)])), MADE);
}
