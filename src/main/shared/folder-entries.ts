import { type Dirent, readdirSync } from 'node:fs';
import { readdir } from 'node:fs/promises';

/** Empty for a folder that can't be read. */
export function entriesOf(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => []);
}

/** The same at once, for walks through thousands of folders: there the waits take most of the time. */
export function entriesOfSync(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
}
