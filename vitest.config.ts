import { defineConfig } from 'vitest/config';

const BUILT = ['**/node_modules/**', 'dist/**'];

/**
 * Tests of rules run in Node.js, those of components (`.test.tsx`) in a page without a browser, and
 * those of `end-to-end` against the built application.
 */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    // This only catches hangs: on a busy machine, tests with a page, a shell or a server are many times
    // slower.
    testTimeout: 60_000,
    // A busy machine can also delay a single key press or connection. A real fault fails twice.
    retry: 1,
    // Truncate diffs to this many lines.
    diff: { truncateThreshold: 60 },
    projects: [
      {
        extends: true,
        test: {
          name: 'rules',
          include: ['**/*.test.ts'],
          exclude: [...BUILT, 'end-to-end/**'],
          setupFiles: ['scripts/test-output.js', 'testing/wait-limit-rules.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'components',
          include: ['**/*.test.tsx'],
          exclude: BUILT,
          environment: 'happy-dom',
          // Reuses the threads, with happy-dom and the compiled packages, between files.
          pool: 'vmThreads',
          vmMemoryLimit: '1GB',
          setupFiles: ['testing/node-globals.ts', 'testing/wait-limit.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'end-to-end',
          include: ['end-to-end/**/*.test.ts'],
          globalSetup: 'end-to-end/testing/set-up.ts',
          // Each test file runs several browser processes, so run only a few at a time, after the other
          // tests.
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
