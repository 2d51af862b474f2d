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

// Files are stat'ed synchronously, which takes a third of the CPU time. This limits how long the event loop
// is blocked.
const TURN_MS = 8;

export function isFolder(path: string): boolean {
  return folderIdentity(path) !== undefined;
}

/** Returns an id that changes when a folder is replaced at the same path, or undefined if it is missing. */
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
      const hasChanges = await someFile(root, ({ relPath, stamp }) => {
        count++;
        return !stamp || stamp !== stamps[relPath];
      });
      return !hasChanges && count > 0 && count === Object.keys(stamps).length;
    },
    async list() {
      try {
        // Open the folder first: one that we may not read would otherwise look empty.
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

/** Lists the files to sync, sorted by path. */
async function collectLocalFolderFiles(root: string, maxFiles: number): Promise<SyncCandidateFile[]> {
  const files: SyncCandidateFile[] = [];
  await someFile(root, (file) => files.push(file) >= maxFiles);
  return files.sort((a, b) => a.relPath.localeCompare(b.relPath));
}

/** Walks the files until one matches. */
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
    // The parent folders have already been checked.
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
    // The file is gone or inaccessible. Reading it later reports the reason.
    return undefined;
  }
}
