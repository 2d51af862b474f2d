import { defineConfig } from 'vite';

export default defineConfig({
  root: import.meta.dirname,
  // Beside that of the application's page, which may be served at the same time.
  cacheDir: '../node_modules/.vite-gallery',
  resolve: { tsconfigPaths: true },
  server: { host: '127.0.0.1', port: 5180 },
});
