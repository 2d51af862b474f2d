/*
 * Checks on real files that the JSON store keeps changes and damaged content, and that the atomic
 * replacement beneath it respects modes, links and the files of running processes. A call of
 * `counters(path)` makes a store that has parsed nothing yet, so its first read has to come from
 * the disk.
 */
import { spawnSync } from 'node:child_process';
import { chmod, mkdir, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test } from 'vitest';
import { JsonFile, replaceFile } from './json-file';

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
});

/**
 * An empty store arrives as undefined and becomes `{}`. Throwing for null or a primitive is what
 * makes the store treat valid JSON as damaged.
 */
const counters = (path: string) =>
  new JsonFile<Record<string, number>>(path, (raw) => {
    if (raw !== undefined && (typeof raw !== 'object' || raw === null)) throw new Error('no counters');
    return (raw as Record<string, number>) ?? {};
  });

test('changes made at once by several stores of one file are all kept', async () => {
  const path = join(folder, 'deep', 'counters.json');
  const names = Array.from({ length: 30 }, (_, index) => `n${index}`);
  // These are 30 separate stores, so only the queue shared per resolved path orders them. Without
  // it, several would start from the same old content and the last move would drop the other
  // names.
  await Promise.all(names.map((name) => counters(path).update((all) => ({ ...all, [name]: 1 }))));

  expect(Object.keys(await counters(path).read()).sort()).toEqual([...names].sort());
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  expect(await readdir(join(folder, 'deep'))).toEqual(['counters.json']);
});

test('a file is parsed once until another program changes it, and no caller can change what others get', async () => {
  const path = join(folder, 'counters.json');
  await writeFile(path, '{"a":1}');
  const file = counters(path);
  const first = await file.read();
  expect(await file.read()).toBe(first);
  expect(() => Object.assign(first, { a: 5 })).toThrow();
  // One byte longer than before, 8 instead of 7, so the version differs by size even if the
  // timestamps are too coarse to.
  await writeFile(path, '{"a":23}');
  expect(await file.read()).toEqual({ a: 23 });
});

// The first text fails in `JSON.parse`, the second only in the callback of `counters`.
test.each(['{"half":', '"a text"'])('a damaged file reads as empty and is set aside: %s', async (text) => {
  const path = join(folder, 'counters.json');
  await writeFile(path, text);
  expect(await counters(path).read()).toEqual({});

  await counters(path).update((all) => ({ ...all, a: 1 }));
  expect(await counters(path).read()).toEqual({ a: 1 });
  const aside = (await readdir(folder)).find((name) => name.includes('.damaged-'));
  expect(await readFile(join(folder, aside!), 'utf8')).toBe(text);
});

test('a file that is there but can not be read is not written over', async () => {
  const path = join(folder, 'counters.json');
  // A folder in the file's place fails every read, for root as well.
  await writeFile(path, '{"a":1}');
  const unreadable = counters(folder);
  expect(await unreadable.read()).toEqual({});
  await expect(unreadable.update(() => ({ b: 1 }))).rejects.toThrow();
  expect(await readFile(path, 'utf8')).toBe('{"a":1}');
});

test('a store that a backup has restored as read-only can be changed', async () => {
  const path = join(folder, 'counters.json');
  // The move replaces the directory entry, so the old file's mode doesn't block it.
  await writeFile(path, '{"a":1}', { mode: 0o400 });
  await counters(path).update((all) => ({ ...all, b: 2 }));
  expect(await counters(path).read()).toEqual({ a: 1, b: 2 });
});

test("another program's file keeps its mode and stays behind its link", async () => {
  const real = join(folder, 'real.json');
  const link = join(folder, 'link.json');
  await writeFile(real, 'old');
  // Set separately, because the umask may clear the group's write bit at creation.
  await chmod(real, 0o664);
  await symlink(real, link);

  await replaceFile(link, 'new');
  expect(await readFile(real, 'utf8')).toBe('new');
  expect((await stat(real)).mode & 0o777).toBe(0o664);
});

test('on Windows a file that another program has open is saved once that ends', async () => {
  const path = join(folder, 'settings.json');
  // A folder in the file's place refuses the move in the same way.
  await mkdir(join(path, 'open'), { recursive: true });
  // The waits of 20, 40, 80, 160, 320 and 500 ms add up to 1120, so the sixth retry is the first
  // after the removal.
  setTimeout(() => rm(path, { recursive: true }), 900);
  await replaceFile(path, 'new', { platform: 'win32' });
  expect(await readFile(path, 'utf8')).toBe('new');
});

test('the next write removes the leftovers of a killed process', async () => {
  const path = join(folder, 'counters.json');
  // `spawnSync` returns once the child has ended, so no running process should have this id.
  const deadPid = spawnSync(process.execPath, ['-e', '']).pid;
  // Our own id counts as a leftover here because its timestamp precedes the start of this process.
  // The parent still runs, so its file must stay.
  const names = {
    ofDead: `counters.json.${deadPid}.${Date.now()}.a1.tmp`,
    ofOurPredecessor: `counters.json.${process.pid}.1700000000000.b2.tmp`,
    ofRunning: `counters.json.${process.ppid}.${Date.now()}.c3.tmp`,
    ofOtherFile: `other.json.${deadPid}.${Date.now()}.d4.tmp`,
  };
  await Promise.all(Object.values(names).map((name) => writeFile(join(folder, name), '{')));
  await counters(path).update(() => ({ a: 1 }));
  expect((await readdir(folder)).sort()).toEqual(
    ['counters.json', names.ofRunning, names.ofOtherFile].sort(),
  );
});
