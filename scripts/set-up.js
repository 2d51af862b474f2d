import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { findBrowser } from '../desktop-kit/browser/find-browser.js';
import { BUILD_FOLDER, GALLERY_FOLDER } from './build-folder.js';
import { NODE, NPM, run } from './command.js';

/** Required Debian packages, each with a file that shows it is installed. */
const TO_START = {
  curl: '/usr/bin/curl',
  'fonts-noto-cjk': '/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc',
};
export const TO_TEST = {
  ...TO_START,
  'openssh-server': '/usr/sbin/sshd',
  procps: '/bin/ps',
  python3: '/usr/bin/python3',
  zstd: '/usr/bin/zstd',
  make: '/usr/bin/make',
  'g++': '/usr/bin/g++',
};
export const TO_MEASURE = { ...TO_TEST, xvfb: '/usr/bin/Xvfb' };
// A machine without a browser also lacks the desktop tools that choose folders and open links.
const BROWSER = ['chromium', 'openssh-client', 'xdg-utils', 'zenity'];

const SOURCES = [
  'agent-ui',
  'bridge',
  'browser-monitoring',
  'build/icon.png',
  'config',
  'desktop-kit',
  'renderer',
  'scripts/bundles.js',
  'src',
  'ui-base',
  'workspace-ui',
  'package-lock.json',
  'tsconfig.json',
  'vite.config.ts',
];
const BUILT = `${BUILD_FOLDER}/complete`;
const SQLITE = 'node_modules/better-sqlite3';

/**
 * Installs and builds whatever a clone needs to run, skipping the steps that are already done.
 * @param {Record<string, string>} [packages]
 */
export async function setUp(packages = TO_START) {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new Error(`Node.js 20.19 or newer is needed; this is ${process.versions.node}.`);
  }
  if (process.getuid?.() === 0 && isDebian()) await installSystemPackages(packages);
  findBrowser();
  if (!hasDependencies()) {
    const command = existsSync('node_modules') ? ['install', '--no-save'] : ['ci'];
    const options = ['--ignore-scripts', '--no-audit', '--no-fund'];
    await step('Installing the dependencies', [...NPM, ...command, ...options]);
  }
  if (newestChange(SOURCES) > newestChange([BUILT])) await step('Building', [...NODE, 'scripts/build.js']);
}

/** Builds the gallery for the tests and measurements that drive it. Call `setUp` first. */
export async function setUpGallery() {
  if (newestChange([...SOURCES, 'gallery']) <= newestChange([GALLERY_FOLDER])) return;
  const options = [
    '--config',
    'gallery/vite.config.ts',
    '--outDir',
    resolve(GALLERY_FOLDER),
    '--emptyOutDir',
  ];
  await step('Building the gallery', [...NODE, 'node_modules/vite/bin/vite.js', 'build', ...options]);
}

/**
 * Runs `setUp`, and ends the process with its message when it fails.
 * @param {Record<string, string>} [packages]
 */
export async function setUpOrExit(packages) {
  try {
    await setUp(packages);
  } catch (error) {
    console.error(/** @type {Error} */ (error).message);
    process.exit(1);
  }
}

/**
 * Builds the database reader, which takes minutes where no prebuilt one is available. The application
 * runs without it and finds it at its next start.
 * @param {AbortSignal} [signal]
 * @returns {Promise<{ ok: boolean, output: string }>}
 */
export async function setUpDatabaseReader(signal) {
  // Each Node.js version has its own ABI for native modules.
  const done = `${SQLITE}/build/for-interface-${process.versions.modules}`;
  if (existsSync(done)) return { ok: true, output: '' };
  if (!existsSync(SQLITE)) return { ok: false, output: 'The package better-sqlite3 is not installed.' };
  const installed = resolve(process.execPath, '../..');
  // Use the headers installed with Node.js, if any, to avoid a download.
  const headers = existsSync(`${installed}/include/node/node.h`) ? { npm_config_nodedir: installed } : {};
  const env = { ...process.env, ...headers };
  const outcome = await run([...NPM, 'run', 'install'], { cwd: SQLITE, env, signal });
  if (outcome.ok) writeFileSync(done, '');
  return outcome;
}

/** @param {Record<string, string>} packages */
async function installSystemPackages(packages) {
  const missing = Object.entries(packages).flatMap(([name, file]) => (existsSync(file) ? [] : [name]));
  if (!hasBrowser()) missing.push(...BROWSER);
  if (!missing.length) return;
  await step('Reading the list of system packages', ['apt-get', 'update']);
  const install = ['apt-get', 'install', '--yes', '--no-install-recommends'];
  await step(`Installing ${missing.join(', ')}`, [...install, ...missing]);
}

/** Debian only: Ubuntu ships Chromium as a Snap, which doesn't work here. */
function isDebian() {
  const file = '/etc/os-release';
  return existsSync(file) && /^ID=debian$/m.test(readFileSync(file, 'utf8'));
}

function hasBrowser() {
  try {
    return !!findBrowser();
  } catch {
    return false;
  }
}

/** Whether every package is there in the version that the lock file names. */
function hasDependencies() {
  const installedFile = 'node_modules/.package-lock.json';
  if (!existsSync(installedFile)) return false;
  const [wanted, installed] = ['package-lock.json', installedFile].map(
    (file) => JSON.parse(readFileSync(file, 'utf8')).packages,
  );
  return Object.entries(wanted).every(
    ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
  );
}

/**
 * Returns the latest modification time among these files and the contents of these folders.
 * @param {string[]} paths
 * @returns {number}
 */
function newestChange(paths) {
  return paths.reduce((newest, path) => {
    const facts = statSync(path, { throwIfNoEntry: false });
    if (!facts) return newest;
    const inside = facts.isDirectory() ? newestChange(readdirSync(path).map((name) => join(path, name))) : 0;
    return Math.max(newest, facts.mtimeMs, inside);
  }, 0);
}

/**
 * @param {string} title
 * @param {string[]} commandLine
 */
async function step(title, commandLine) {
  console.log(`${title} …`);
  // Product settings for one run must not end up in a build that later runs use.
  // Vitest sets NODE_ENV to "test". In such a build all antd dialogs share one id, which breaks Escape.
  const env = {
    ...process.env,
    DEBIAN_FRONTEND: 'noninteractive',
    KX_DESKTOP_PRODUCT_SETTINGS: '',
    NODE_ENV: undefined,
  };
  const { ok, output } = await run(commandLine, { env });
  if (!ok) throw new Error(`${output.trim()}\n${title} failed.`);
}
