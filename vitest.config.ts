import { defineConfig } from 'vitest/config';

/** Tests of rules run in Node.js, those of components (`.test.tsx`) in a page without a browser. */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    reporters: process.env.CI ? ['dot'] : ['default'],
    projects: [
      {
        extends: true,
        test: { name: 'rules', include: ['**/*.test.ts'], exclude: ['node_modules', 'dist', 'end-to-end'] },
      },
      {
        extends: true,
        test: {
          name: 'components',
          include: ['**/*.test.tsx'],
          exclude: ['node_modules', 'dist'],
          environment: 'happy-dom',
        },
      },
    ],
  },
});
