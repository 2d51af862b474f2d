import { createHash } from 'node:crypto';
import type { DataPlaneEntry } from '@shared/data-plane';
import type { ServerFiles } from '../server-copy';

/** Answers questions about a server's files, given as text by URI. A test may change them as another client would. */
export function serverWith(files: ReadonlyMap<string, string>): ServerFiles {
  const entryOf = (uri: string): DataPlaneEntry => {
    const text = files.get(uri)!;
    const updatedAt = createHash('md5').update(text).digest('hex');
    const name = uri.slice(uri.lastIndexOf('/') + 1);
    return { uri, name, isDir: false, size: Buffer.byteLength(text), updatedAt };
  };
  const isDirectory = (uri: string) =>
    uri === 'halvet://resources' || [...files.keys()].some((path) => path.startsWith(`${uri}/`));
  const find = (uri: string): DataPlaneEntry | null => {
    if (files.has(uri)) return entryOf(uri);
    return isDirectory(uri) ? { uri, name: uri.slice(uri.lastIndexOf('/') + 1), isDir: true } : null;
  };
  return {
    findEntry: async (uri) => ({ ok: true, entry: find(uri) }),
    downloadFile: async (uri) => ({ ok: true, bytes: Buffer.from(files.get(uri)!) }),
    listDir: async (parent = '') => {
      const uris = [...files.keys()].filter((uri) => uri.slice(0, uri.lastIndexOf('/') + 1) === parent);
      return { ok: true, entries: uris.map(entryOf) };
    },
  };
}
