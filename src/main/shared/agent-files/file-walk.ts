import { realpath, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { entriesOf } from '../folder-entries';

/** Which files below a folder are meant, here as on other machines. */
export interface FileWalk {
  /** 0 stays in the folder itself. */
  depth: number;
  /** Patterns for names in any letter case, which JavaScript and Python read alike. */
  takes: string;
  skips: string;
}

/** In the order of their names. Links are followed, and a folder that is reached twice is entered once. */
export async function* filesBelow(root: string, walk: FileWalk): AsyncGenerator<string> {
  const takes = new RegExp(walk.takes, 'i');
  const skips = new RegExp(walk.skips, 'i');
  const entered = new Set<string>();

  async function* below(folder: string, depth: number): AsyncGenerator<string> {
    const realFolder = await realpath(folder).catch(() => null);
    if (realFolder === null || entered.has(realFolder)) return;
    entered.add(realFolder);
    for (const entry of await entriesOf(folder)) {
      if (skips.test(entry.name)) continue;
      const path = join(folder, entry.name);
      const kind = entry.isSymbolicLink() ? await stat(path).catch(() => null) : entry;
      if (kind?.isFile() && takes.test(entry.name)) yield path;
      if (kind?.isDirectory() && depth > 0) yield* below(path, depth - 1);
    }
  }
  yield* below(root, walk.depth);
}
