import { defineConfig } from 'vite';
import { PAGE_OPTIONS } from '../vite.config.ts';

export default defineConfig({
  ...PAGE_OPTIONS,
  root: import.meta.dirname,
  // Separate from the application's cache, because both may be served at the same time.
  cacheDir: '../node_modules/.vite-gallery',
  server: { host: '127.0.0.1', port: 5180 },
});
