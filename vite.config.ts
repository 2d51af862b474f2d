import { defineConfig } from 'vite';

/** The page. `scripts/build.js` adds the main process and the bridge. */
export default defineConfig({
  root: 'renderer',
  resolve: { tsconfigPaths: true },
  server: { host: '127.0.0.1', port: 5173, strictPort: true, hmr: { host: '127.0.0.1', clientPort: 5173 } },
  build: {
    target: 'chrome125',
    chunkSizeWarningLimit: 5000,
    // React's packages name the side on which a server would run them; there is only one here.
    rolldownOptions: { checks: { moduleLevelDirective: false } },
  },
});
