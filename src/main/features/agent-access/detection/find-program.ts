/*
 * Locates a program by looking at files only. `resolveBinary` forms the candidate names and the
 * list of directories, PATH first, and returns the first candidate that is executable and not
 * excluded. The platform, environment and home directory can be passed in, and every step uses the
 * passed values, so a search for another platform follows that platform's rules. Failures to
 * access a file count as "not found" rather than being thrown.
 */
import { constants } from 'node:fs';
import { access, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { listUserToolDirs, listWindowsToolDirs } from '../tool-directories';

export interface FindProgramOptions {
  platform?: NodeJS.Platform;
  env?: NodeJS.ProcessEnv;
  homeDir?: string;
  /** Skips a program whose path or real path has one of these suffixes. */
  excludeSuffixes?: readonly string[];
}

/**
 * The order matters: within one directory, an earlier extension wins.
 */
const DEFAULT_WINDOWS_PATHEXT = ['.com', '.exe', '.bat', '.cmd'];

/**
 * Finds a program on the PATH or in the usual tool directories. It starts no process, because running `which`
 * or the program itself triggers endpoint protection alerts.
 */
export async function resolveBinary(bin: string, options: FindProgramOptions = {}): Promise<string | null> {
  const { platform = process.platform, env = process.env, excludeSuffixes = [] } = options;
  const command = bin.trim();
  if (!command) return null;
  const names = platform === 'win32' ? withExtensions(command, getWindowsPathExtensions(env)) : [command];
  // A command with a slash or backslash is a path already. The single empty directory makes the
  // loop try it as it stands, without a search.
  const directories = /[/\\]/.test(command)
    ? ['']
    : await listSearchDirs(platform, env, options.homeDir ?? homedir());

  for (const directory of directories) {
    for (const name of names) {
      const path = directory ? join(directory, name) : name;
      if (!(await isExecutableFile(path, platform))) continue;
      // An excluded match doesn't end the search, so a proper installation in a later directory is
      // still found.
      if (!(await matchesExcludedSuffix(path, excludeSuffixes))) return path;
    }
  }
  return null;
}

export async function isExecutableFile(path: string, platform: NodeJS.Platform): Promise<boolean> {
  try {
    if (!(await stat(path)).isFile()) return false;
    // On Windows the extension decides what can be run, so there an ordinary file is enough.
    if (platform !== 'win32') await access(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Set in tests, to ignore programs installed on the host. */
export function isIsolatedFromSystem(env: NodeJS.ProcessEnv = process.env): boolean {
  return env.KX_DESKTOP_TEST_ISOLATE_SYSTEM_PATHS === '1';
}

export function getWindowsPathExtensions(env: NodeJS.ProcessEnv): string[] {
  const extensions = readVariable(env, 'PATHEXT')
    .split(';')
    .map((part) => part.trim().toLowerCase())
    .filter(Boolean)
    .map((part) => (part.startsWith('.') ? part : `.${part}`));
  return extensions.length ? [...new Set(extensions)] : DEFAULT_WINDOWS_PATHEXT;
}

async function matchesExcludedSuffix(path: string, suffixes: readonly string[]): Promise<boolean> {
  if (!suffixes.length) return false;
  // The real path is needed because a link such as `~/.local/bin/dsh` may lead into an application
  // whose path has the suffix. If it can't be resolved, the path itself is checked alone.
  const paths = [path, await realpath(path).catch(() => path)].map((each) => each.toLowerCase());
  return suffixes.some((suffix) => paths.some((each) => each.endsWith(suffix.toLowerCase())));
}

async function listSearchDirs(
  platform: NodeJS.Platform,
  env: NodeJS.ProcessEnv,
  home: string,
): Promise<string[]> {
  const path = readVariable(env, 'PATH');
  if (platform === 'win32') {
    // Windows allows quotes around an entry of the PATH. Left in place, they would become part of
    // the joined path and nothing would be found there.
    const entries = path.split(';').map((entry) => entry.trim().replace(/^"(.*)"$/, '$1'));
    return distinct([...entries, ...(await listWindowsToolDirs(home))], (entry) => entry.toLowerCase());
  }
  const isIsolated = isIsolatedFromSystem(env);
  const toolDirs = await listUserToolDirs(home, platform, { isIsolated });
  // These directories belong to the host, not to `home`, so an isolated test has to leave them
  // out.
  const sharedDirs = isIsolated ? [] : ['/opt/homebrew/bin', '/usr/local/bin'];
  return distinct([...path.split(':'), ...toolDirs, ...sharedDirs], (entry) => entry);
}

/**
 * Keeps the first spelling of each directory and its position, so the PATH retains its precedence
 * over the tool directories. Blank entries are dropped.
 */
function distinct(directories: string[], keyOf: (directory: string) => string): string[] {
  const byKey = new Map<string, string>();
  for (const directory of directories.map((entry) => entry.trim()).filter(Boolean)) {
    const key = keyOf(directory);
    if (!byKey.has(key)) byKey.set(key, directory);
  }
  return [...byKey.values()];
}

function withExtensions(command: string, extensions: string[]): string[] {
  // With the default extensions "agy.exe" is tried as it is, while "agy" becomes "agy.com",
  // "agy.exe", "agy.bat" and "agy.cmd".
  const isComplete = extensions.some((extension) => command.toLowerCase().endsWith(extension));
  return isComplete ? [command] : extensions.map((extension) => command + extension);
}

/** Environment variable names are case-insensitive on Windows. */
function readVariable(env: NodeJS.ProcessEnv, name: string): string {
  // `name` must be in capitals, as only the keys are converted. A plain object with the key `Path`
  // has no `PATH`, so the key is looked up by its converted form; an exact match takes precedence.
  const other = Object.keys(env).find((key) => key.toUpperCase() === name && env[key] !== undefined);
  return env[name] ?? (other && env[other]) ?? '';
}
