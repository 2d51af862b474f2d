import { expect, test, vi } from 'vitest';
import { type DirectoryTreeEntry, DirectoryTreeStore, nodeOf } from './directory-tree-store';

const SHARED = 'halvet://resources';
const PERSONAL = 'halvet://~/resources';
const OLD = { path: `${SHARED}/old`, name: 'old' };
const OLDER = { path: `${SHARED}/older`, name: 'older' };

async function* pages(...entries: (DirectoryTreeEntry[] | Promise<DirectoryTreeEntry[]>)[]) {
  for (const page of entries) yield await page;
}

function createTree() {
  const loadChildren = vi.fn((_uri: string): AsyncIterable<DirectoryTreeEntry[]> => pages([]));
  const store = new DirectoryTreeStore();
  const show = (initialUri: string, signal = new AbortController().signal) =>
    store.show({
      resourceRootUris: [SHARED, PERSONAL],
      initialUri,
      signal,
      loadError: 'failed',
      loadChildren,
    });
  return { store, show, loadChildren, root: () => nodeOf(store.getSnapshot(), SHARED) };
}

test('the path to the initial directory is loaded in order, without the directory itself', async () => {
  const { show, loadChildren } = createTree();
  await show(`${SHARED}/a/b/c/`);
  expect(loadChildren.mock.calls.map(([uri]) => uri)).toEqual([
    SHARED,
    `${SHARED}/a`,
    `${SHARED}/a/b`,
    PERSONAL,
  ]);
});

test('a failed load can be retried, and a directory created meanwhile stays listed', async () => {
  const { store, show, loadChildren, root } = createTree();
  loadChildren.mockReturnValueOnce(pages([], Promise.reject(new Error())));
  await show(SHARED);
  expect(root().error).toBe('failed');

  loadChildren.mockReturnValueOnce(pages([OLD], [OLDER]));
  store.toggle(SHARED, false);
  store.addCreated(SHARED, { path: `${SHARED}/new`, name: 'new' });
  await expect.poll(() => root().children.map(({ name }) => name)).toEqual(['old', 'older', 'new']);
  expect(root().error).toBeUndefined();
});

test('a listing of an earlier showing changes nothing', async () => {
  const { show, loadChildren, root } = createTree();
  let respond = (_: DirectoryTreeEntry[]) => {};
  loadChildren.mockReturnValueOnce(pages(new Promise((resolve) => (respond = resolve))));
  const first = new AbortController();
  const firstShowing = show(SHARED, first.signal);
  first.abort();
  await show(SHARED);
  respond([OLD]);
  await firstShowing;
  expect(root().children).toEqual([]);
});

test.each([
  ['a directory selects it', OLD.path, OLD.path],
  ['a root keeps the selection', PERSONAL, SHARED],
])('closing %s', async (_, closed, selected) => {
  const { store, show } = createTree();
  await show(SHARED);
  store.toggle(closed, true);
  expect(store.getSnapshot().selectedUri).toBe(selected);
});
