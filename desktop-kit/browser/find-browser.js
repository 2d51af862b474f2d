// Plain JavaScript with no dependencies, because set-up runs this in a fresh clone.
import { accessSync, constants, readFileSync, realpathSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, join } from 'node:path';

/** @typedef {Record<string, string | undefined>} Environment */

/** Overrides the browser that would be found automatically. */
export const BROWSER_VARIABLE = 'KX_DESKTOP_BROWSER';

const LINUX_COMMANDS = [
  'google-chrome-stable',
  'google-chrome',
  'chromium',
  'chromium-browser',
  'microsoft-edge-stable',
  'microsoft-edge',
  'brave-browser',
  'brave',
];
// Browsers themselves are larger, and not worth reading.
const LAUNCHER_SIZE = 64 * 1024;
const MAC_APPLICATIONS = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'];
const WINDOWS_PROGRAMS = [
  'Google/Chrome/Application/chrome.exe',
  'Chromium/Application/chrome.exe',
  'Microsoft/Edge/Application/msedge.exe',
  'BraveSoftware/Brave-Browser/Application/brave.exe',
];

/** Finds the browser for the window: the configured one, or else the first in the usual locations. */
export function findBrowser(
  /** @type {NodeJS.Platform} */ platform = process.platform,
  /** @type {Environment} */ environment = process.env,
  isProgram = canRun,
  isConfined = isSnap,
) {
  const named = environment[BROWSER_VARIABLE];
  const places = named ? [isBundle(named) ? programIn(named) : named] : usualPlaces(platform, environment);
  const found = places.filter(isProgram);
  // A Snap program can't read our data folder, so any other one comes first.
  const best = found.find((path) => !isConfined(path)) ?? found[0];
  if (best) return best;
  throw new Error(
    named
      ? `${BROWSER_VARIABLE} names "${named}", which is no program.`
      : `No browser found: install Chrome, Chromium, Edge or Brave, or name one in ${BROWSER_VARIABLE}.`,
  );
}

/**
 * @param {NodeJS.Platform} platform
 * @param {Environment} environment
 * @returns {string[]}
 */
function usualPlaces(platform, environment) {
  if (platform === 'darwin') {
    return MAC_APPLICATIONS.flatMap((name) =>
      ['/', homedir()].map((root) => programIn(join(root, `Applications/${name}.app`))),
    );
  }
  if (platform === 'win32') {
    const roots = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].map((name) => environment[name]);
    return WINDOWS_PROGRAMS.flatMap((program) => roots.flatMap((root) => (root ? join(root, program) : [])));
  }
  const folders = (environment.PATH ?? '').split(delimiter).filter(Boolean);
  return LINUX_COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
}

/** @param {string} path */
const isBundle = (path) => /\.app\/?$/.test(path);

/** @param {string} bundle */
const programIn = (bundle) => join(bundle, 'Contents/MacOS', basename(bundle, '.app'));

/** @param {string} path */
function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/**
 * Whether a program comes from the Snap store: as a link to the `snap` command, or through Ubuntu's launcher
 * script.
 * @param {string} path
 */
function isSnap(path) {
  const file = realpathSync(path);
  if (basename(file) === 'snap') return true;
  return statSync(file).size < LAUNCHER_SIZE && readFileSync(file, 'latin1').includes('/snap/bin/');
}
