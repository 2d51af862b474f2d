import { realpath, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { entriesOf, noteUnread } from '../folder-entries';

/** Selects files below a folder. Used for both local and remote scans. */
export interface FileWalk {
  /** 0 means no subfolders. */
  depth: number;
  /** Case-insensitive name patterns. They must be valid in both JavaScript and Python. */
  takes: string;
  skips: string;
}

/**
 * Yields files in name order. Follows symbolic links, and visits each folder only once. Adds to `unread` why a
 * folder can't be read.
 */
export async function* filesBelow(root: string, walk: FileWalk, unread?: string[]): AsyncGenerator<string> {
  const takes = new RegExp(walk.takes, 'i');
  const skips = new RegExp(walk.skips, 'i');
  const entered = new Set<string>();

  async function* below(folder: string, depth: number): AsyncGenerator<string> {
    const realFolder = await realpath(folder).catch((error) => {
      noteUnread(error, unread);
      return null;
    });
    if (realFolder === null || entered.has(realFolder)) return;
    entered.add(realFolder);
    for (const entry of await entriesOf(folder, unread)) {
      if (skips.test(entry.name)) continue;
      const path = join(folder, entry.name);
      const kind = entry.isSymbolicLink() ? await stat(path).catch(() => null) : entry;
      if (kind?.isFile() && takes.test(entry.name)) yield path;
      if (kind?.isDirectory() && depth > 0) yield* below(path, depth - 1);
    }
  }
  yield* below(root, walk.depth);
}
