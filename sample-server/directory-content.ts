import { readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, join, relative, sep } from 'node:path';
import type { SeedFile } from './tree/seed-file';

/** Reads a local directory as seed files, placed under its name in the shared resources. */
export function directoryContent(directory: string): SeedFile[] {
  return readdirSync(directory, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => {
      const path = join(entry.parentPath, entry.name);
      const names = relative(directory, path).split(sep).map(encodeURIComponent);
      return {
        uri: ['halvet://resources', encodeURIComponent(basename(directory)), ...names].join('/'),
        content: readFileSync(path),
        modifiedAt: statSync(path).mtime.toISOString(),
      };
    });
}
