import { defineConfig } from 'vitest/config';

const BUILT = ['**/node_modules/**', 'dist/**'];

/**
 * Tests of rules run in Node.js, those of components (`.test.tsx`) in a page without a browser, and
 * those of `end-to-end` against the built application.
 */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    projects: [
      {
        extends: true,
        test: { name: 'rules', include: ['**/*.test.ts'], exclude: [...BUILT, 'end-to-end/**'] },
      },
      {
        extends: true,
        test: { name: 'components', include: ['**/*.test.tsx'], exclude: BUILT, environment: 'happy-dom' },
      },
      {
        extends: true,
        test: {
          name: 'end-to-end',
          include: ['end-to-end/**/*.test.ts'],
          testTimeout: 60_000,
          maxWorkers: 3,
        },
      },
    ],
  },
});
