import { expect, test } from 'vitest';
import type { CompilationSource } from '../model/compile-data-source';
import { compileConfig, compileRun } from '../testing/compile-fixtures';
import { isTargetRunning } from './is-target-running';

const TARGET = 'halvet://resources/wiki';

/** Two pages of tasks. Only the newest run of the task named `running` is active. */
function server(running: string, overrides: Partial<CompilationSource> = {}) {
  const targets: Record<string, string> = { first: TARGET, other: `${TARGET}-2`, last: `${TARGET}/` };
  const items = (...names: string[]) =>
    names.map((compileName) => ({ compileName, toUri: targets[compileName]! }));
  const source: Partial<CompilationSource> = {
    listConfigs: async (cursor) =>
      cursor ? { items: items('last') } : { items: items('first', 'other'), nextCursor: '2' },
    readConfig: async (compileName) => ({
      config: compileConfig({ compileName, toUri: targets[compileName] }),
      runs: [compileRun({ status: compileName === running ? 'cancelling' : 'completed' }), compileRun()],
      nextCursor: '2',
    }),
    ...overrides,
  };
  return source as CompilationSource;
}

const ask = (source: CompilationSource) => isTargetRunning(source, TARGET, new AbortController().signal);

test.each([
  ['first', true],
  ['last', true],
  ['other', false],
])('an active run of the task "%s" gives %s', async (name, expected) => {
  expect(await ask(server(name))).toBe(expected);
});

test.each<[string, Partial<CompilationSource>]>([
  ['config cursor did not advance', { listConfigs: async () => ({ items: [], nextCursor: 'same' }) }],
  [
    'target changed',
    { readConfig: async () => ({ config: compileConfig({ compileName: 'else' }), runs: [] }) },
  ],
])('fails instead of guessing: %s', async (message, overrides) => {
  await expect(ask(server('', overrides))).rejects.toThrow(message);
});
