import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test } from 'vitest';
import { LocalKey, localKeyIn } from './local-key';

let folder: string;
let path: string;
beforeEach(() => {
  folder = join(temporaryFolder(), 'data');
  path = join(folder, '.kx-desktop-key');
});

test('a secret can be read again after a restart, and the key file is for its owner alone', async () => {
  const record = new LocalKey(path).encrypt('密码 kq-1');
  expect(new LocalKey(path).decrypt(record)).toBe('密码 kq-1');
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  expect(Buffer.from(await readFile(path, 'utf8'), 'base64')).toHaveLength(32);
  expect(await readdir(folder)).toEqual(['.kx-desktop-key']);
});

test('an altered record reads as nothing', () => {
  const key = localKeyIn(folder);
  const record = key.encrypt('secret');
  const [prefix, iv, tag, data] = record.split(':') as [string, string, string, string];
  const shortTag = Buffer.from(tag, 'base64').subarray(0, 4).toString('base64');
  const altered = [
    `${prefix}:${iv}:${tag}:${data.startsWith('A') ? 'B' : 'A'}${data.slice(1)}`,
    `${prefix}:${iv}:${shortTag}:${data}`,
    `${prefix}:${iv}:${tag}`,
    `${record}:`,
    'secret',
  ];
  expect(altered.map((text) => key.decrypt(text))).toEqual(altered.map(() => ''));
  expect(localKeyIn(folder).decrypt(record)).toBe('secret');
});

test('a file that is no key is replaced by a new one', async () => {
  await mkdir(folder);
  await writeFile(path, Buffer.alloc(31, 1).toString('base64'));
  expect(new LocalKey(path).isAvailable()).toBe(true);
  expect(Buffer.from(await readFile(path, 'utf8'), 'base64')).toHaveLength(32);
});

test('a key that can not be read is left alone, and nothing is encrypted meanwhile', async () => {
  // A folder in the file's place fails every read, for root as well.
  await mkdir(path, { recursive: true });
  const key = new LocalKey(path);
  expect(key.isAvailable()).toBe(false);
  expect(() => key.encrypt('secret')).toThrow('禁止明文降级存储');
  expect((await stat(path)).isDirectory()).toBe(true);
});
