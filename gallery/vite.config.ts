import { tsImport } from 'tsx/esm/api';
import { defineConfig, type Plugin } from 'vite';
import { pageProxy } from '../sample-server/page-proxy.ts';
import { PAGE_OPTIONS } from '../vite.config.ts';

/** Runs a sample server beside the development server. tsx loads it, because this file can't use path aliases. */
const sampleServer: Plugin = {
  name: 'sample-server',
  apply: 'serve',
  async config() {
    const { startSampleServer } = await tsImport('../sample-server/start.ts', import.meta.url);
    return { server: { proxy: pageProxy(await startSampleServer({})) } };
  },
};

export default defineConfig({
  ...PAGE_OPTIONS,
  plugins: [PAGE_OPTIONS.plugins, sampleServer],
  root: import.meta.dirname,
  // Separate from the application's cache, because both may be served at the same time.
  cacheDir: '../node_modules/.vite-gallery',
  server: { host: '127.0.0.1', port: 5180 },
});
