/*
 * Tests how reads, limits and removals change the row list of `LocalUploadStore`. Each test builds
 * a store through `createStore`, appends sources whose `readFiles` gives a fixed result, and
 * compares the published snapshot. One test takes its source from `directorySourcesFromInput`
 * instead, so the splitting of a plain file list runs together with the store.
 */
import { expect, test, vi } from 'vitest';
import { LocalUploadStore } from './local-upload-store';
import { directorySourcesFromInput } from './sources/local-sources';
import type { LocalReadResult, LocalUploadSource } from './sources/local-upload-item';

function folder(sourceId: string, read: () => Promise<LocalReadResult>): LocalUploadSource {
  return {
    sourceId,
    readFiles: read,
    previewItem: { id: sourceId, sourceId, kind: 'directory', relativePath: sourceId, status: 'loading' },
  };
}

const emptyFolders = (sourceId: string, ...directoryPaths: string[]) =>
  folder(sourceId, async () => ({ files: [], directoryPaths }));

/**
 * One number serves as both limits, so a selection that takes the list over `maxResourceCount`
 * also pushes rows out.
 */
function createStore(limit = 10) {
  const onLimit = vi.fn();
  const store = new LocalUploadStore({
    maxResourceCount: limit,
    retentionLimit: limit,
    readError: () => 'unreadable',
    validateFile: () => undefined,
    warnOnLimit: onLimit,
  });
  return {
    store,
    onLimit,
    // An error row shows up as its message and any other row as its path, so one array checks
    // order and failures together.
    paths: () => store.getSnapshot().items.map((item) => item.errorMessage ?? item.relativePath),
  };
}

test('a walk that ends after the list was cleared adds nothing', async () => {
  const { store, paths } = createStore();
  // `append` registers its session before its first `await`, so the `clear` below finds it and
  // aborts it. The walk still ends, but its rows are dropped.
  const walk = store.append([emptyFolders('s', 'a')]);
  store.clear();
  await walk;
  expect(paths()).toEqual([]);
});

test('an unreadable source becomes an error row and the others are still read', async () => {
  const { store, paths } = createStore();
  // The error has an empty message, so the text comes from `readError`. Numeric sorting puts `a2`
  // before `a10`.
  await store.append([folder('bad', () => Promise.reject(new Error())), emptyFolders('s', 'a10', 'a2')]);
  expect(paths()).toEqual(['unreadable', 'a2', 'a10']);
});

test('a selection that pushes older rows out warns once', async () => {
  const { store, paths, onLimit } = createStore(2);
  await store.append([emptyFolders('1', 'a', 'b')]);
  expect(onLimit).not.toHaveBeenCalled();
  // Adding `c` pushes out `a`, and adding `d` pushes out `b`. Both belong to one `append` call,
  // which warns at most once.
  await store.append([emptyFolders('2', 'c'), emptyFolders('3', 'd')]);
  expect(paths()).toEqual(['c', 'd']);
  expect(onLimit).toHaveBeenCalledOnce();
});

test('removing a folder removes what is inside it, but nothing of another drop', async () => {
  const { store, paths } = createStore();
  await store.append([emptyFolders('1', 'a', 'a/b', 'ab'), emptyFolders('2', 'a/c')]);
  // The first row is `a` of source 1. `ab` stays because it isn't below `a/`, and `a/c` stays
  // because its source differs.
  store.remove(store.getSnapshot().items[0]!);
  expect(paths()).toEqual(['ab', 'a/c']);
});

test('of a plain file list, ignored entries are named and leave an empty folder behind', async () => {
  const { store, paths } = createStore(2);
  const files = [
    'a/.env',
    'a/.git/config',
    'a/.git/objects/1',
    'a/b/.DS_Store',
    'a/x.txt',
    'a/node_modules/y.js',
  ].map((path) => Object.assign(new File([], 'x'), { webkitRelativePath: path }));
  // The object has no `webkitEntries`, so the sources come from `files`. Ignored files are
  // filtered out before the limit is applied, which leaves one file and the folder `a/b`: exactly
  // two rows.
  await store.append(directorySourcesFromInput({ files } as unknown as HTMLInputElement, 2));
  expect(paths()).toEqual(['a/b', 'a/x.txt']);
  expect(store.getSnapshot()).toMatchObject({
    cutCount: 0,
    ignoredPaths: ['a/.env', 'a/.git', 'a/b/.DS_Store', 'a/node_modules'],
  });
});

test('the number of items cut off is known until the list is empty', async () => {
  const { store } = createStore(2);
  await store.append([emptyFolders('1', 'a', 'b', 'c')]);
  await store.append([folder('2', async () => ({ files: [], directoryPaths: ['d'], discardedCount: 4 }))]);
  // The first selection loses one row (3 - 2). The second adds the 4 its source discarded and one
  // more row pushed out by `d`, which makes 6.
  expect(store.getSnapshot().cutCount).toBe(6);
  store.clear();
  expect(store.getSnapshot().cutCount).toBe(0);
});
