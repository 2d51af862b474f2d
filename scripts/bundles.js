import { resolve } from 'node:path';
import { build } from 'vite';

const define = {
  SETTINGS_OF_BUILD: JSON.stringify(JSON.parse(process.env.KX_DESKTOP_PRODUCT_SETTINGS || '{}')),
};

/** @type {import('vite').InlineConfig} */
const common = { configFile: false, logLevel: 'warn', define, resolve: { tsconfigPaths: true } };

/**
 * The interface, as `vite.config.ts` describes it.
 * @param {string} folder
 */
export const bundlePage = (folder) =>
  build({ logLevel: 'warn', define, build: { outDir: resolve(folder), emptyOutDir: true } });

/**
 * A main process: runs in Node.js from one folder, with everything in it but the packages that may be missing.
 * @param {string} entry
 * @param {string} folder
 */
export const bundleMainProcess = (entry, folder) =>
  build({
    ...common,
    ssr: { noExternal: true, external: ['better-sqlite3', '@parcel/watcher'] },
    build: {
      ssr: true,
      outDir: folder,
      emptyOutDir: true,
      target: 'node20',
      rolldownOptions: {
        // Threads load their program from a file of its own, which lies beside all others.
        input: { main: entry, 'session-worker': 'src/main/features/activity/loading/session-worker.ts' },
        output: {
          entryFileNames: '[name].js',
          chunkFileNames: '[name]-[hash].js',
          // Less to read at each start. Names stay, because the log shows them.
          minify: { codegen: true, compress: false, mangle: false },
        },
      },
    },
  });

/**
 * One script without imports, for the main process to put into the page.
 * @param {string} folder
 */
export const bundleBridge = (folder) =>
  build({
    ...common,
    build: {
      outDir: folder,
      target: 'chrome125',
      lib: { entry: 'bridge/install.ts', formats: ['iife'], name: 'bridge', fileName: () => 'install.js' },
    },
  });
