import { type Dirent, readdirSync } from 'node:fs';
import { readdir } from 'node:fs/promises';

/** Returns an empty list for a folder that can't be read, and adds the reason to `unread`. */
export function entriesOf(folder: string, unread?: string[]): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch((error) => {
    noteUnread(error, unread);
    return [];
  });
}

/** The synchronous form, for walks through thousands of folders, where async overhead dominates. */
export function entriesOfSync(folder: string, unread?: string[]): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch (error) {
    noteUnread(error as NodeJS.ErrnoException, unread);
    return [];
  }
}

/** A folder that doesn't exist isn't unread. */
export function noteUnread({ code, message }: NodeJS.ErrnoException, unread?: string[]): void {
  if (code !== 'ENOENT' && code !== 'ENOTDIR') unread?.push(message);
}
