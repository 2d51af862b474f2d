import { expect, test, vi } from 'vitest';
import { type DirectoryChildren, DirectoryTreeStore, nodeOf } from './directory-tree-store';

const SHARED = 'halvet://resources';
const PERSONAL = 'halvet://~/resources';

function treeAt(initialUri: string) {
  const loadChildren = vi.fn(async (_uri: string): Promise<DirectoryChildren> => ({ children: [] }));
  const store = new DirectoryTreeStore({
    resourceRootUris: [SHARED, PERSONAL],
    initialUri,
    loadError: 'failed',
    loadChildren,
  });
  return { store, loadChildren, root: () => nodeOf(store.getSnapshot(), SHARED) };
}

test('the path to the initial directory is loaded in order, without the directory itself', async () => {
  const { store, loadChildren } = treeAt(`${SHARED}/a/b/c/`);
  await store.loadInitialPath(new AbortController().signal);
  expect(loadChildren.mock.calls.flat()).toEqual([SHARED, `${SHARED}/a`, `${SHARED}/a/b`, PERSONAL]);
});

test('a failed load can be retried, and a directory created meanwhile stays listed', async () => {
  const { store, loadChildren, root } = treeAt(SHARED);
  loadChildren.mockRejectedValueOnce(new Error());
  await store.loadInitialPath(new AbortController().signal);
  expect(root().error).toBe('failed');

  loadChildren.mockResolvedValueOnce({ children: [{ path: `${SHARED}/old`, name: 'old' }] });
  store.open(SHARED);
  store.addCreated(SHARED, { path: `${SHARED}/new`, name: 'new' });
  await expect.poll(() => root().children.map(({ name }) => name)).toEqual(['old', 'new']);
  expect(root().error).toBeUndefined();
});
