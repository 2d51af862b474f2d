import { chmod } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { writeWithFolders } from '@testing/write-with-folders';

/** For tests: texts and JSON documents by their path in a home directory. A text like "#!…" is a program. */
export type HomeFiles = Record<string, string | object>;

/** A home directory for one test. */
export async function makeHome(files: HomeFiles = {}): Promise<string> {
  const home = temporaryFolder();
  await addToHome(home, files);
  return home;
}

export async function addToHome(home: string, files: HomeFiles): Promise<void> {
  for (const [path, content] of Object.entries(files)) {
    const file = join(home, path);
    const text = typeof content === 'string' ? content : JSON.stringify(content);
    await writeWithFolders(file, text);
    if (text.startsWith('#!')) await chmod(file, 0o755);
  }
}

export const PROGRAM = '#!/bin/sh\n';
