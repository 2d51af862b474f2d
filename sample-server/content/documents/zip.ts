import { zipSync } from 'fflate';

export interface ZipEntry {
  name: string;
  content: string | Uint8Array;
}

// A fixed date, so that the same content always gives the same archive.
const MADE = { mtime: new Date(2024, 0, 1) };

/** Preserves the order of the entries, which matters to Office formats. */
export function zip(entries: ZipEntry[]): Uint8Array {
  return zipSync(Object.fromEntries(entries.map(({ name, content }) => [name, Buffer.from(content)])), MADE);
}
