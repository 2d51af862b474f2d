import { expect, test } from 'vitest';
import type { CompilationSource } from '../model/compile-data-source';
import { CompileConfigNotFoundError, CompileRequestError } from '../model/compile-errors';
import { compileConfig, compileRun } from '../testing/compile-fixtures';
import { isTargetRunning } from './is-target-running';

const TARGET = 'halvet://resources/wiki';

/** Two pages of tasks. Only the task named `running` has an active run. */
function server(running: string, overrides: Partial<CompilationSource> = {}) {
  const targets: Record<string, string> = { first: TARGET, other: `${TARGET}-2`, last: `${TARGET}/` };
  const items = (...names: string[]) =>
    names.map((compileName) => ({ compileName, toUri: targets[compileName]! }));
  const source: Partial<CompilationSource> = {
    listConfigs: async (cursor) =>
      cursor ? { items: items('last') } : { items: items('first', 'other'), nextCursor: '2' },
    readConfig: async (compileName) => ({
      config: compileConfig({ compileName, toUri: targets[compileName] }),
      runs: [compileRun({ status: compileName === running ? 'cancelling' : 'completed' })],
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

test.each([
  ['is missing', new CompileConfigNotFoundError()],
  ['is forbidden', new CompileRequestError('', { status: 403 })],
  ['has no runs for this user', new CompileRequestError('', { status: 200, code: 'NOT_FOUND' })],
])("a colleague's task on the same target that %s blocks nothing", async (_, error) => {
  const source = (running: string) => {
    const { readConfig } = server(running);
    return server(running, {
      readConfig: (name, ...rest) => (name === 'first' ? Promise.reject(error) : readConfig(name, ...rest)),
    });
  };
  expect([await ask(source('other')), await ask(source('last'))]).toEqual([false, true]);
});

test.each<[string, Partial<CompilationSource>]>([
  ['config cursor did not advance', { listConfigs: async () => ({ items: [], nextCursor: 'same' }) }],
  ['down', { readConfig: () => Promise.reject(new CompileRequestError('down', { status: 503 })) }],
  [
    'another compile task',
    { readConfig: async () => ({ config: compileConfig({ compileName: 'else' }), runs: [] }) },
  ],
])('fails instead of guessing: %s', async (message, overrides) => {
  await expect(ask(server('', overrides))).rejects.toThrow(message);
});
