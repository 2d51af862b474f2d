/*
 * Checks the tree from its helpers up to the drawn component. The first two tests call plain
 * functions for the kind of a node and the order of the namespaces. The others render FileTree in
 * a provider and drive it by clicks, keys and new props, then count calls or look for roles and
 * texts. Rows come from the two small builders below, which turn a path into an entry row.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { directoryEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { FileTree } from './file-tree';
import { classifyTreeNode } from './node-kind';
import { orderRootSections } from './root-order';

const directory = (path: string, depth = 0, access?: string) =>
  directoryEntryRow({ uri: `halvet://${path}`, isDir: true, access }, { depth });
const file = (path: string) => directoryEntryRow({ uri: `halvet://${path}` });

// Case and a trailing slash make no difference, as "SYSTEM" and "users/u1/" show. "constructor"
// would get a kind by mistake if the lookup also found properties inherited from Object.prototype.
test.each([
  ['user', 'userRoot'],
  ['users/u1/', 'userRoot'],
  ['user/u1/resources', 'userResources'],
  ['user/u1/memories/profile.md', 'profile'],
  ['user/u1/memories/events/2025', undefined],
  ['user/u1/constructor', undefined],
  ['~/memories', undefined],
  ['resources', 'sharedResources'],
  ['SYSTEM', 'systemRoot'],
  ['agents/tools', 'agentTools'],
  ['', undefined],
])('the kind of "%s" is %s', (path, kind) => expect(classifyTreeNode(`halvet://${path}`)).toBe(kind));

test('namespaces are sorted with their children, around the files', () => {
  const rows = [
    directory('system'),
    file('a.md'),
    directory('resources'),
    directory('resources/x', 1),
    directory('user'),
  ];
  // The file a.md keeps index 1 while the namespaces change places around it: user goes from last
  // to first, system from first to last, and resources takes its child x along.
  expect(orderRootSections(rows)).toEqual([rows[4], rows[1], rows[2], rows[3], rows[0]]);
});

test('an operation runs once at a time, and its callback only after a success', async () => {
  let finish = () => {};
  // Stays pending until finish is called, so the second click falls into the first run.
  const loadMore = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  const select = () => Promise.reject(new Error('no'));
  const [onSelect, onLoadMore] = [vi.fn(), vi.fn()];
  const rows: TreeRow[] = [file('a.md'), { kind: 'load-more', id: 'more', depth: 0, parentId: 'halvet://' }];
  renderInProvider(
    <FileTree rows={rows} operations={{ loadMore, select }} onSelect={onSelect} onLoadMore={onLoadMore} />,
  );
  for (const text of ['加载更多', '加载更多', 'a.md']) fireEvent.click(screen.getByText(text));
  await act(async () => finish());
  expect([loadMore, onLoadMore, onSelect].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);
});

test("a denied row can't be chosen or opened, and a traverse-only one can only be opened", () => {
  const [onSelect, onToggleExpand] = [vi.fn(), vi.fn()];
  const rows = [directory('denied', 0, 'denied'), directory('through', 0, 'container')];
  renderInProvider(
    <FileTree rows={rows} expandOnUnselectableClick onSelect={onSelect} onToggleExpand={onToggleExpand} />,
  );
  for (const row of screen.getAllByRole('treeitem')) {
    fireEvent.click(row);
    fireEvent.keyDown(row, { key: 'Enter' });
  }
  expect(onSelect).not.toHaveBeenCalled();
  expect(onToggleExpand.mock.calls).toEqual([[rows[1]]]);
  expect(screen.getByText('denied').title).toBe('无权查看此节点。');
});

test('selecting renders the two rows concerned, however long the tree is', () => {
  const rows = Array.from({ length: 300 }, (_, index) => file(`${index}.md`));
  const renderRowIcon = vi.fn(() => null);
  // Copies every row at each call, so the count below holds only if rows are compared by content
  // and not by identity.
  const tree = (index: number) => (
    <FileTree
      rows={rows.map((row) => ({ ...row }))}
      selectedId={rows[index]?.id}
      renderRowIcon={renderRowIcon}
    />
  );
  const { rerender } = renderInProvider(tree(3));
  renderRowIcon.mockClear();
  rerender(tree(250));
  // Row 3 loses the selection and row 250 gains it; the other 298 must not render.
  expect(renderRowIcon).toHaveBeenCalledTimes(2);
});

test('an error is announced once, also when its row is mounted anew', () => {
  const rows: TreeRow[] = [
    directory('a'),
    { kind: 'error', id: 'a::error', depth: 1, parentId: 'halvet://a' },
  ];
  const { rerender } = renderInProvider(<FileTree rows={rows} />);
  screen.getByRole('alert');
  // Not being ready takes the rows out of the page, but the error's id is still in the list, so
  // mounting it again must stay silent.
  rerender(<FileTree rows={rows} isReady={false} />);
  rerender(<FileTree rows={rows} />);
  screen.getByText('加载失败');
  expect(screen.queryByRole('alert')).toBeNull();

  // Once the row has left the list its id is forgotten, and the same error counts as new when it
  // returns.
  rerender(<FileTree rows={[directory('a')]} />);
  rerender(<FileTree rows={rows} />);
  screen.getByRole('alert');
});
