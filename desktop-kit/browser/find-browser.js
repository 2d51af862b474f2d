// Plain JavaScript with no dependencies, because set-up runs this in a fresh clone.
import { accessSync, constants } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';

/** @typedef {Record<string, string | undefined>} Environment */

/** Overrides the browser that would be found automatically. */
const BROWSER_VARIABLE = 'KX_DESKTOP_BROWSER';

const LINUX_COMMANDS = [
  'google-chrome-stable',
  'google-chrome',
  'chromium',
  'chromium-browser',
  'microsoft-edge-stable',
  'microsoft-edge',
  'brave-browser',
];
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
) {
  const named = environment[BROWSER_VARIABLE];
  const found = (named ? [named] : usualPlaces(platform, environment)).find(isProgram);
  if (found) return found;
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
      ['/', homedir()].map((root) => join(root, `Applications/${name}.app/Contents/MacOS/${name}`)),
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
function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
