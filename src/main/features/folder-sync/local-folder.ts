import { lstatSync, statSync } from 'node:fs';
import { opendir, readFile, stat } from 'node:fs/promises';
import { sep } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { entriesOfSync } from '@main/shared/folder-entries';
import { shouldIgnoreSyncEntry } from './ignored-entries';
import {
  MAX_FILES_PER_SCAN,
  MAX_SYNC_FILE_BYTES,
  type SyncCandidateFile,
  type SyncFolder,
} from './sync-folder';

// A file may change twice within one tick of a file system's clock.
const SETTLED_AFTER_MS = 2000;

// Thousands of files are asked for their times without a wait between them, which takes a third of
// the processor's time; this is how long everybody else may have to wait.
const TURN_MS = 8;

export function isFolder(path: string): boolean {
  return folderIdentity(path) !== undefined;
}

/** Tells a folder from another one at the same place; undefined when there is none. */
export function folderIdentity(path: string): string | undefined {
  try {
    const facts = statSync(path);
    return facts.isDirectory() ? `${facts.dev}:${facts.ino}:${facts.birthtimeMs}` : undefined;
  } catch {
    return undefined;
  }
}

export function localFolder(root: string): SyncFolder {
  return {
    async isUnchanged(stamps) {
      let count = 0;
      const hasNews = await someFile(root, ({ relPath, stamp }) => {
        count++;
        return !stamp || stamp !== stamps[relPath];
      });
      return !hasNews && count > 0 && count === Object.keys(stamps).length;
    },
    async list() {
      try {
        // The system may refuse a folder that exists; it would look like an empty one.
        await (await opendir(root)).close();
      } catch (error) {
        return { ok: false, error: (error as Error).message };
      }
      return { ok: true, files: await collectLocalFolderFiles(root, MAX_FILES_PER_SCAN) };
    },
    async read({ absPath }) {
      const facts = await stat(absPath);
      return facts.isFile() && facts.size > 0 && facts.size <= MAX_SYNC_FILE_BYTES ? readFile(absPath) : null;
    },
  };
}

/** The files that belong on the server, in the order of their paths. */
async function collectLocalFolderFiles(root: string, maxFiles: number): Promise<SyncCandidateFile[]> {
  const files: SyncCandidateFile[] = [];
  await someFile(root, (file) => files.push(file) >= maxFiles);
  return files.sort((a, b) => a.relPath.localeCompare(b.relPath));
}

/** Goes through the files until one is it. */
async function someFile(root: string, isIt: (file: SyncCandidateFile) => boolean): Promise<boolean> {
  let turnEnds = performance.now() + TURN_MS;
  for (const file of filesBelow(root, '')) {
    if (isIt(file)) return true;
    if (performance.now() > turnEnds) {
      await nextTurn();
      turnEnds = performance.now() + TURN_MS;
    }
  }
  return false;
}

function* filesBelow(folder: string, prefix: string): Generator<SyncCandidateFile> {
  for (const entry of entriesOfSync(folder)) {
    // The folders above have passed already.
    if (shouldIgnoreSyncEntry(entry.name)) continue;
    const absPath = folder + sep + entry.name;
    const relPath = prefix + entry.name;
    if (entry.isDirectory()) yield* filesBelow(absPath, `${relPath}/`);
    else if (entry.isFile()) yield { absPath, relPath, stamp: stampOf(absPath) };
  }
}

function stampOf(path: string): string | undefined {
  try {
    const { size, mtimeMs, ctimeMs } = lstatSync(path);
    return Date.now() - ctimeMs > SETTLED_AFTER_MS ? `${size}:${mtimeMs}:${ctimeMs}` : undefined;
  } catch {
    // It vanished or can't be reached: reading it tells why.
    return undefined;
  }
}
