import { type Dirent, readdirSync } from 'node:fs';
import { readdir } from 'node:fs/promises';

/** Returns an empty list for a folder that can't be read. */
export function entriesOf(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => []);
}

/** The synchronous form, for walks through thousands of folders, where async overhead dominates. */
export function entriesOfSync(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
}
