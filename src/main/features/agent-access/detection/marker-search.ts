import { readdir, stat } from 'node:fs/promises';
import { openRegularFile, readTextFile } from '@desktop-kit/system/regular-file';
import { expandHome } from '@main/shared/home-folder';
import { existsOnPlatform } from '../catalog-path';
import { ACTING_PARTS, actingText } from './acting-parts';

const QUORINDALE_MARKERS = ['quorindale', 'kx-mcp-server', 'quorindale-memory'];
const UNREADABLE_CODES = ['EACCES', 'EPERM', 'EIO'];
/** Only the product writes this file, so its existence is enough. */
const CLI_CONFIG_NAME = 'kxcli.conf';

/**
 * Checks whether a file or directory from the catalog mentions the product. A marker in the user's own name
 * or home directory doesn't count, nor one in settings that the agent doesn't act on. Returns undefined if the
 * path exists, but can't be read.
 */
export async function pathContainsQuorindale(
  catalogPath: string,
  home: string,
  platform: NodeJS.Platform,
): Promise<boolean | undefined> {
  if (!existsOnPlatform(catalogPath, platform)) return false;
  const path = expandHome(catalogPath, home);
  try {
    if ((await stat(path)).isDirectory()) {
      return hasMarker(catalogPath) || (await readdir(path)).some(hasMarker);
    }
    const parts = ACTING_PARTS[catalogPath];
    if (parts) return isMarked(actingText(await readTextFile(path), parts), home);
    return await fileHasMarker(path, home);
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    return UNREADABLE_CODES.includes(code) ? undefined : false;
  }
}

async function fileHasMarker(path: string, home: string): Promise<boolean> {
  const file = await openRegularFile(path);
  try {
    if (path.endsWith(CLI_CONFIG_NAME)) return true;
    // Read line by line: some of these files are very large logs that match in their first lines.
    for await (const line of file.readLines()) {
      if (isMarked(line, home)) return true;
    }
    return false;
  } finally {
    await file.close();
  }
}

const isMarked = (text: string, home: string) => hasMarker(text) && hasMarker(withoutHome(text, home));

function hasMarker(text: string): boolean {
  const lowerCase = text.toLowerCase();
  return QUORINDALE_MARKERS.some((marker) => lowerCase.includes(marker));
}

function withoutHome(text: string, home: string): string {
  // JSON doubles the backslashes of Windows, and many tools write slashes there.
  const spellings = new Set([home, home.replaceAll('\\', '\\\\'), home.replaceAll('\\', '/')]);
  return [...spellings].reduce(
    (rest, spelling) => rest.replaceAll(spelling.toLowerCase(), ''),
    text.toLowerCase(),
  );
}
