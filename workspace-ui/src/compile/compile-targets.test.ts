import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { isWikiFile, listCompileTargets } from './compile-targets';

const WIKI = 'halvet://resources/wiki';

test.each([
  ['a peer’s compile area', 'halvet://user/u/peers/p/compile/a.md', [], { configs: [] }, true],
  [
    'an example skill',
    'halvet://system/compile/example-skills/a.md',
    ['compile_target=true'],
    { configs: [] },
    false,
  ],
  ['a tagged directory', `${WIKI}/a.md`, ['compile_target=true'], { configs: [] }, true],
  ['an untagged target of a named configuration', `${WIKI}/a.md`, [], { configs: [{ to: WIKI }] }, false],
  ['a target of an older server', `${WIKI}/a.md`, [], { targets: [{ to: WIKI }] }, true],
  [
    'a memory target of an older server',
    `${WIKI}/a.md`,
    [],
    { targets: [{ to: WIKI, skill: 'memory' }] },
    false,
  ],
])('a file in %s', async (_, uri, tags, registry, expected) => {
  const { client } = scriptedClient(({ path }) => (path === '/fs/attrs' ? { attrs: { tags } } : registry));
  expect(await isWikiFile(client, uri)).toBe(expected);
});

test('a registry that repeats its cursor fails', async () => {
  const { client } = scriptedClient(() => ({ configs: [], next_cursor: 'same' }));
  await expect(listCompileTargets(client, WIKI)).rejects.toThrow('Compile target cursor did not advance');
});
