/*
 * Checks on real files that reading refuses what isn't a regular file, and that the byte order
 * mark selects the decoding and is then dropped.
 */
import { execFileSync } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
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
  // If opening waited here, it would block the thread, and the test's own timeout could not fire.
  expect(() => readRegularFileSync(path)).toThrow('Not a regular file');
});

test.each(['utf8', 'utf16le'] as const)(
  'a text from Windows is read whichever its encoding: %s',
  async (encoding) => {
    const folder = await mkdtemp(join(tmpdir(), 'text-'));
    onTestFinished(() => rm(folder, { recursive: true }));
    const path = join(folder, 'AGENTS.md');
    // The mark is written as EF BB BF or as FF FE, and the latter makes the reader choose UTF-16.
    await writeFile(path, '\uFEFF规则 1', encoding);
    expect(await readTextFile(path)).toBe('规则 1');
  },
);
