import { resolve } from 'node:path';
import { build } from 'vite';
import { ShippedPackages } from './licences.js';

/** The packages in everything that this process has bundled so far. */
export const shippedPackages = new ShippedPackages();

const define = {
  SETTINGS_OF_BUILD: JSON.stringify(JSON.parse(process.env.KX_DESKTOP_PRODUCT_SETTINGS || '{}')),
};

/** @type {import('vite').InlineConfig} */
const common = {
  configFile: false,
  logLevel: 'warn',
  define,
  resolve: { tsconfigPaths: true },
  plugins: [shippedPackages.plugin()],
};

/**
 * Bundles the interface, as `vite.config.ts` describes it.
 * @param {string} folder
 */
export const bundlePage = (folder) =>
  build({
    logLevel: 'warn',
    define,
    plugins: [shippedPackages.plugin()],
    worker: { plugins: () => [shippedPackages.plugin()] },
    build: { outDir: resolve(folder), emptyOutDir: true },
  });

/**
 * Bundles a main process for Node.js into one folder, with everything but the optional packages.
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
        // Worker threads load a separate entry file, emitted beside the others.
        input: { main: entry, 'session-worker': 'src/main/features/activity/loading/session-worker.ts' },
        output: {
          entryFileNames: '[name].js',
          chunkFileNames: '[name]-[hash].js',
          // Minify for a faster start, but preserve names, which appear in the log.
          minify: { codegen: true, compress: false, mangle: false },
        },
      },
    },
  });

/**
 * Bundles the bridge as one script without imports, which the main process injects into the page.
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
