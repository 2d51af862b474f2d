import { existsSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { BUILD_FOLDER } from './build-folder.js';
import { bundleBridge, bundleMainProcess, bundlePage } from './bundles.js';

// An application that starts meanwhile finds the old build or the new one, never half of one.
const next = `dist/next-${process.pid}`;
const last = `dist/last-${process.pid}`;

try {
  await Promise.all([
    bundlePage(`${next}/renderer`),
    bundleMainProcess('src/main/main.ts', `${next}/main`),
    bundleBridge(`${next}/bridge`),
  ]);
  // Its time tells `set-up.js` which changes this build has.
  await writeFile(`${next}/complete`, '');
  await putInPlace();
} catch (error) {
  console.error(/** @type {Error} */ (error).message);
  process.exitCode = 1;
} finally {
  await Promise.all([next, last].map(remove));
}

/** Another build may come between the two steps, and on Windows a scanner holds new files for a moment. */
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
