import { execFileSync } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { readRegularFileSync, readTextFile } from './regular-file';

test.skipIf(process.platform === 'win32')('a FIFO is refused without waiting for a writer', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fifo-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, 'state.json');
  execFileSync('mkfifo', [path]);
  await expect(readTextFile(path)).rejects.toThrow('Not a regular file');
  expect(() => readRegularFileSync(path)).toThrow('Not a regular file');
});
