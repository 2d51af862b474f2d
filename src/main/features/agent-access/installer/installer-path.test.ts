import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makeHome } from '../testing/home';
import { listNvmNodeBinDirs } from '../tool-directories';
import { buildInstallerPathEnv, extractDetectedCliDirs } from './installer-path';

const nodes = Object.fromEntries(
  ['v18.19.0', 'v22.1.0', 'v20.11.1', 'v16.20.0'].map((name) => [`.nvm/versions/node/${name}/bin/node`, '']),
);

test.each([
  ['none', 'v22.1.0 v20.11.1 v18.19.0 v16.20.0'],
  ['20', 'v20.11.1 v22.1.0 v18.19.0 v16.20.0'],
  ['v18.19.0', 'v18.19.0 v22.1.0 v20.11.1 v16.20.0'],
  // Too old for the plug-ins.
  ['16.20.0', 'v22.1.0 v20.11.1 v18.19.0 v16.20.0'],
])('versions of Node.js with the default %s', async (alias, order) => {
  const home = await makeHome({
    ...nodes,
    '.nvm/alias/default': `${alias}\n`,
    '.nvm/versions/node/v99/x': '',
  });
  expect(await listNvmNodeBinDirs(home)).toEqual(
    order.split(' ').map((name) => join(home, '.nvm/versions/node', name, 'bin')),
  );
});

test('what the user has installed comes before the system, each directory once', async () => {
  const home = await makeHome({ '.nvm/versions/node/v20.0.0/bin/node': '', '.bun/bin/x': '', 'agent/x': '' });
  const extraDirs = [join(home, 'agent'), join(home, 'gone')];
  const path = await buildInstallerPathEnv(`/bin:/usr/bin::${home}/.bun/bin`, {
    extraDirs,
    homeDir: home,
    platform: 'linux',
  });
  const directories = path.split(':');
  expect(directories.slice(0, 3)).toEqual(
    ['.bun/bin', 'agent', '.nvm/versions/node/v20.0.0/bin'].map((name) => join(home, name)),
  );
  expect(directories.indexOf('/bin')).toBeLessThan(directories.indexOf('/usr/bin'));
  expect(new Set(directories).size).toBe(directories.length);
});

test('directories of found programs, on any system', () => {
  const evidence = [
    'CLI: /home/u/.local/bin/claude',
    '可执行文件: C:\\Apps\\agy.exe',
    '应用: /Applications/X.app',
  ];
  expect(extractDetectedCliDirs([...evidence, 'CLI: /home/u/.local/bin/other', 'CLI: claude'])).toEqual([
    '/home/u/.local/bin',
    'C:\\Apps',
  ]);
});
