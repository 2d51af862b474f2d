import { expect, test, vi } from 'vitest';
import { type DirectoryChildren, DirectoryTreeStore, nodeOf } from './directory-tree-store';

const SHARED = 'halvet://resources';
const PERSONAL = 'halvet://~/resources';
const OLD = { path: `${SHARED}/old`, name: 'old' };

function createTree() {
  const loadChildren = vi.fn(async (_uri: string): Promise<DirectoryChildren> => ({ children: [] }));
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
  loadChildren.mockRejectedValueOnce(new Error());
  await show(SHARED);
  expect(root().error).toBe('failed');

  loadChildren.mockResolvedValueOnce({ children: [OLD] });
  store.toggle(SHARED, false);
  store.addCreated(SHARED, { path: `${SHARED}/new`, name: 'new' });
  await expect.poll(() => root().children.map(({ name }) => name)).toEqual(['old', 'new']);
  expect(root().error).toBeUndefined();
});

test('a listing of an earlier showing changes nothing', async () => {
  const { show, loadChildren, root } = createTree();
  let respond = (_: DirectoryChildren) => {};
  loadChildren.mockReturnValueOnce(new Promise((resolve) => (respond = resolve)));
  const first = new AbortController();
  const firstShowing = show(SHARED, first.signal);
  first.abort();
  await show(SHARED);
  respond({ children: [OLD] });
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
