import { appendFile, mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localFolder } from './local-folder';

let root: string;
beforeEach(async () => {
  root = temporaryFolder();
  await mkdir(join(root, 'deep'));
  for (const name of ['a.md', 'deep/b.md']) await writeFile(join(root, name), 'text');
  // Files changed just now have no stamp yet.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 });
});
afterEach(() => {
  vi.useRealTimers();
});

test.skipIf(process.platform !== 'linux')(
  'a folder whose name is not UTF-8 is named as unreadable',
  async () => {
    await mkdir(Buffer.concat([Buffer.from(join(root, 'caf')), Buffer.from([0xe9])]));
    expect(await localFolder(root).list()).toMatchObject({
      files: [{ relPath: 'a.md' }, { relPath: 'deep/b.md' }],
      leftOut: { unreadable: { names: ['caf\uFFFD'] } },
    });
  },
);

test('a file that grows while it is sent fails, after no more bytes than were announced', async () => {
  const absPath = join(root, 'a.md');
  const file = await localFolder(root).read({ absPath, relPath: 'a.md' });
  await appendFile(absPath, ', and more');
  const reader = file!.stream().getReader();
  expect(Buffer.from((await reader.read()).value!).toString()).toBe('text');
  await expect(reader.read()).rejects.toThrow('文件在读取时发生了变化');
});

test.each([
  ['stays', () => {}, true],
  ['gets a file that stays here', () => writeFile(join(root, '.DS_Store'), 'x'), true],
  ['has an edited file', () => writeFile(join(root, 'deep/b.md'), 'next'), false],
  ['has a new file', () => writeFile(join(root, 'c.md'), 'text'), false],
  ['loses a file', () => rm(join(root, 'a.md')), false],
])('a folder that %s', async (_, change, isUnchanged) => {
  const folder = localFolder(root);
  const listing = await folder.list();
  const stamps = Object.fromEntries(
    listing.ok ? listing.files.map((file) => [file.relPath, file.stamp!]) : [],
  );
  await change();
  expect(await folder.isUnchanged!(stamps)).toBe(isUnchanged);
});
