import { crc32 } from './crc32';
import type { StoredEntry } from './write-stored-zip';

/** Rewrites XML that a renderer would misread. */
export interface XmlTranslation {
  /** Matches the names of the parts to rewrite. */
  parts: RegExp;
  translate(xml: string): string;
}

export function translatePart(entry: StoredEntry, { parts, translate }: XmlTranslation): StoredEntry {
  if (!parts.test(entry.name)) return entry;
  const xml = new TextDecoder().decode(entry.data);
  const translated = translate(xml);
  if (translated === xml) return entry;
  const data = new TextEncoder().encode(translated);
  return { name: entry.name, data, crc32: crc32(data) };
}
