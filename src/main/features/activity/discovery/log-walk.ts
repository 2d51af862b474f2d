import { type Stats, statSync } from 'node:fs';
import { join, sep } from 'node:path';
import { entriesOfSync } from '@main/shared/folder-entries';
import { type IndexedSessionFile, indexedSessionFile, newestFirst } from './indexed-session-file';
import { MAX_INDEXED_FILES_PER_AGENT, MIN_SESSION_BYTES, type SessionRoot } from './session-roots';

/** Returns the logs below a root, newest first. Links are not followed. */
export function collectAllJsonlFiles(home: string, root: SessionRoot): IndexedSessionFile[] {
  const files: IndexedSessionFile[] = [];
  const walk = (folder: string, pathBelowRoot: string, depth: number) => {
    for (const entry of entriesOfSync(folder)) {
      // Normalising thousands of paths would take as long as reading their folders.
      const path = folder + sep + entry.name;
      const below = `${pathBelowRoot}/${entry.name}`;
      if (entry.isDirectory()) {
        if (depth > 0 && entry.name !== root.skippedFolder) walk(path, below, depth - 1);
      } else if (entry.isFile() && root.logs.test(below)) {
        const facts = sessionFileFacts(path);
        if (facts) files.push(indexedSessionFile(root.agentId, path, facts.mtimeMs));
      }
    }
  };
  walk(join(home, root.path), '', root.depth);
  return newestFirst(files).slice(0, MAX_INDEXED_FILES_PER_AGENT);
}

/** Returns undefined for a file that is missing or too small to hold a session. */
export function sessionFileFacts(path: string): Stats | undefined {
  try {
    const facts = statSync(path, { throwIfNoEntry: false });
    return facts?.isFile() && facts.size >= MIN_SESSION_BYTES ? facts : undefined;
  } catch {
    return undefined;
  }
}
