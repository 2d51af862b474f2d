import { defineConfig, type UserConfig } from 'vite';
import { entryGuard } from './scripts/entry-guard.js';
import { withoutHyphenation } from './scripts/without-hyphenation.js';

/** Shared with the gallery, so that a component is built there as it is in the application. */
export const PAGE_OPTIONS = {
  resolve: { tsconfigPaths: true },
  plugins: [withoutHyphenation()],
  // The default format folds a worker's own import() calls into the worker.
  worker: { format: 'es' },
  // The development server finds packages that only workers import too late, and reloads the page for them.
  optimizeDeps: { include: ['@e965/xlsx', 'libheif-js/libheif-wasm/libheif-bundle.mjs'] },
  build: {
    target: 'chrome125',
    // An inlined script would be a `data:` address, which the content policy forbids.
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 8000,
    reportCompressedSize: false,
    // React's packages carry "use client" directives, which mean nothing without server rendering.
    rolldownOptions: { checks: { moduleLevelDirective: false } },
  },
} satisfies UserConfig;

/** The page. `scripts/build.js` adds the main process and the bridge. */
export default defineConfig({
  ...PAGE_OPTIONS,
  root: 'renderer',
  plugins: [PAGE_OPTIONS.plugins, entryGuard()],
  server: { host: '127.0.0.1', port: 5173, strictPort: true, hmr: { host: '127.0.0.1', clientPort: 5173 } },
});
