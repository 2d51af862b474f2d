import { chmod, mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { controlSocketPath } from './control-socket';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'run-'));
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

const pathIn = (directory: string) => {
  vi.stubEnv('XDG_RUNTIME_DIR', directory);
  return controlSocketPath({ host: 'box', username: 'me' });
};

test.skipIf(process.platform !== 'linux')('logins are shared only in a directory of our own', async () => {
  expect(await pathIn(folder)).toBe(join(folder, 'kx-ssh-3c9bbec723f7.sock'));
  await chmod(folder, 0o755);
  expect(await pathIn(folder)).toBeUndefined();

  const long = join(folder, 'x'.repeat(60));
  await mkdir(long, { mode: 0o700 });
  expect(await pathIn(long)).toBeUndefined();

  // Without a directory from the system there is one in the home directory.
  vi.stubEnv('HOME', folder);
  expect(await pathIn('')).toMatch(join(folder, '.quorindale/ssh/kx-ssh-'));
});
