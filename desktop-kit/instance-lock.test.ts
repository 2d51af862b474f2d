import { spawn, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test, vi } from 'vitest';
import { lockInstance } from './instance-lock';

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
});

test('a second application notifies the first one and gets no lock', async () => {
  const told = vi.fn();
  const first = await lockInstance(folder, told);
  expect(await lockInstance(folder, () => {})).toBeNull();
  await vi.waitFor(() => expect(told).toHaveBeenCalledOnce());
  first?.release();
});

test.skipIf(process.platform === 'win32')('what a killed application left behind is no lock', async () => {
  const path = join(folder, 'instance.sock');
  const killed = `require('net').createServer().listen(${JSON.stringify(path)}, () => process.kill(process.pid, 9))`;
  spawnSync(process.execPath, ['-e', killed]);
  expect(await readdir(folder)).toEqual(['instance.sock']);
  const starts = Array.from({ length: 5 }, () => lockInstance(folder, () => {}));
  const locks = (await Promise.all(starts)).filter((lock) => lock !== null);
  expect(locks).toHaveLength(1);
  locks[0]!.release();
});

test.skipIf(process.platform === 'win32')(
  'a suspended application keeps its lock, however often others ask',
  async () => {
    const path = join(folder, 'instance.sock');
    const suspend = "process.kill(process.pid, 'SIGSTOP')";
    const holder = `require('net').createServer().listen(${JSON.stringify(path)}, () => ${suspend})`;
    const suspended = spawn(process.execPath, ['-e', holder]);
    try {
      await vi.waitUntil(() => existsSync(path), 5000);
      // Node.js lets 511 connections wait.
      for (let count = 0; count < 600; count++) expect(await lockInstance(folder, () => {})).toBeNull();
    } finally {
      suspended.kill('SIGKILL');
    }
  },
);
