import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';
import { exists } from '../catalog-path';
import { listUserToolDirs, MINIMAL_SYSTEM_DIRS, SHARED_SYSTEM_DIRS } from '../tool-directories';

export interface InstallerPathOptions {
  platform?: NodeJS.Platform;
  /** The directories in which the agent was found. */
  extraDirs?: readonly string[];
  homeDir?: string;
}

/** Returns the directories of the detected programs. */
export function extractDetectedCliDirs(evidence: readonly string[] = []): string[] {
  const directories = evidence.flatMap((line) => {
    const path = /^\s*(?:CLI|可执行文件):(.*)/.exec(line)?.[1]?.trim() ?? '';
    if (path.startsWith('/')) return posix.dirname(path);
    return /^([a-z]:[\\/]|\\\\)/i.test(path) ? win32.dirname(path) : [];
  });
  return [...new Set(directories)].filter((directory) => directory !== '/');
}

/**
 * Builds a PATH on which the installer finds Node.js and the agent, even if our own is minimal. User
 * directories come before system ones.
 */
export async function buildInstallerPathEnv(
  currentPath = process.env.PATH ?? '',
  { platform = process.platform, extraDirs = [], homeDir = homedir() }: InstallerPathOptions = {},
): Promise<string> {
  if (platform === 'win32') return extendWindowsPath(currentPath, extraDirs);

  const current = entriesOf(currentPath, ':');
  const isSystem = (directory: string) => MINIMAL_SYSTEM_DIRS.includes(directory);
  const isShared = (directory: string) => SHARED_SYSTEM_DIRS.includes(directory);
  const directories = [
    ...current.filter((directory) => !isSystem(directory) && !isShared(directory)),
    ...(await existing([...extraDirs, ...(await listUserToolDirs(homeDir, platform))])),
    ...current.filter(isShared),
    ...(await existing(SHARED_SYSTEM_DIRS)),
    ...current.filter(isSystem),
    ...(await existing(MINIMAL_SYSTEM_DIRS)),
  ];
  return [...new Set(directories)].join(':');
}

function extendWindowsPath(currentPath: string, extraDirs: readonly string[]): string {
  if (!extraDirs.length) return currentPath;
  const directories = entriesOf(currentPath, ';');
  const known = new Set(directories.map((directory) => directory.toLowerCase()));
  for (const directory of extraDirs) {
    if (!known.has(directory.toLowerCase())) directories.push(directory);
    known.add(directory.toLowerCase());
  }
  return directories.join(';');
}

function entriesOf(path: string, separator: string): string[] {
  return path
    .split(separator)
    .map((entry) => entry.trim())
    .filter(Boolean);
}

async function existing(directories: readonly string[]): Promise<string[]> {
  const isThere = await Promise.all(directories.map(exists));
  return directories.filter((_, index) => isThere[index]);
}
