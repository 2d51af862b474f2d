import { existsSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { BUILD_FOLDER } from './build-folder.js';
import { bundleBridge, bundleMainProcess, bundlePage, shippedPackages } from './bundles.js';

// Build into a temporary folder and swap, so that an application starting meanwhile never sees half a build.
const next = `dist/next-${process.pid}`;
const last = `dist/last-${process.pid}`;

try {
  await Promise.all([
    bundlePage(`${next}/renderer`),
    bundleMainProcess('src/main/main.ts', `${next}/main`),
    bundleBridge(`${next}/bridge`),
  ]);
  await writeFile(`${next}/LICENCES.md`, shippedPackages.licences());
  // `set-up.js` compares this file's time with the sources to detect a stale build.
  await writeFile(`${next}/complete`, '');
  await putInPlace();
} catch (error) {
  console.error(/** @type {Error} */ (error).message);
  process.exitCode = 1;
} finally {
  await Promise.all([next, last].map(remove));
}

/**
 * Retries, because another build may interfere between the two renames, and Windows scanners briefly lock new
 * files.
 */
async function putInPlace() {
  for (let triesLeft = 20; ; triesLeft--) {
    try {
      await remove(last);
      if (existsSync(BUILD_FOLDER)) await rename(BUILD_FOLDER, last);
      return await rename(next, BUILD_FOLDER);
    } catch (error) {
      if (!triesLeft) throw error;
      await setTimeout(100);
    }
  }
}

/** @param {string} folder */
function remove(folder) {
  return rm(folder, { recursive: true, force: true, maxRetries: 5 });
}
