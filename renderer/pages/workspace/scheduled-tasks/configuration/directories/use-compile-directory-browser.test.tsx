/*
 * Renders the directory browser hook over a fake data source and checks the rows it gives. A
 * helper waits for the first reads and hands back the live hook result, its flattened rows and a
 * way to wait again after an action. Without a query the tests go through the paged listings, with
 * one through the search.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { CompilationSource } from '../../model/compile-data-source';
import { isChoosable } from '../picker/picker-rows';
import { entry, fakeCompilation, SCOPE } from '../testing/fake-compilation';
import { flattenRows } from './compile-directory-tree';
import { useCompileDirectoryBrowser } from './use-compile-directory-browser';

/**
 * The overrides replace single methods of the fake source, so each test supplies only the calls it
 * is about.
 */
async function browse(overrides: Partial<CompilationSource> = {}, query = '') {
  const { wrapper } = fakeCompilation({}, overrides);
  const { result } = renderHook(() => useCompileDirectoryBrowser({ scope: SCOPE, enabled: true, query }), {
    wrapper,
  });
  const rows = () => flattenRows(result.current.nodes);
  // The hook's own flag covers the root's first page only, so rows that are still loading are
  // checked as well.
  const settle = () =>
    waitFor(() => expect(result.current.isLoading || rows().some((row) => row.isLoading)).toBe(false));
  await settle();
  return { tree: result, rows, settle };
}

/**
 * The paging goes by nextOffset and ignores the total. A page without a nextOffset is the last
 * one.
 */
const page = (paths: string[], nextOffset?: number) => ({
  items: paths.map((path) => entry(`halvet://${path}`)),
  count: paths.length,
  total: 100,
  nextOffset,
});

test('a directory is missing only when a whole listing from the server lacks it', async () => {
  const { tree, settle } = await browse();
  // The list mixes plain paths with the home alias and an escaped spelling: u%401 is u@1.
  const paths = ['gone/a', 'resources/gone', '~/notes', '~/gone', 'user/u%401/notes', 'user/other/notes'];
  const missing = () => paths.filter((path) => tree.current.isMissingPath(`halvet://${path}`));
  // Only the root has been listed so far. It lacks "gone", which settles gone/a, while the other
  // paths lie in directories that nobody has opened.
  expect(missing()).toEqual(['gone/a']);

  // Opening user/u@1 is what settles ~/gone, since the alias stands for a path below the user's
  // root.
  act(() => tree.current.expand(['halvet://resources', 'halvet://user', 'halvet://user/u@1']));
  await settle();
  expect(missing()).toEqual(['gone/a', 'resources/gone', '~/gone']);
});

test('a page that repeats the last one fails, proves nothing, and can be retried', async () => {
  // The first page promises more at offset 50. The second brings only "user", which is already
  // known, so it counts as a repeat.
  const first = page(['resources', 'system', '.Abstract.md', 'user'], 50);
  const listDirectory = vi
    .fn()
    .mockResolvedValueOnce(first)
    .mockResolvedValueOnce(page(['user']));
  const { tree, rows, settle } = await browse({ listDirectory });
  const titles = () => rows().map((row) => row.title);
  // The last row carries the action. It first asks for the next page and, after a failure, repeats
  // the failed read.
  const continueListing = () => act(() => tree.current.loadMore(rows().at(-1)!.action!));
  expect(titles()).toEqual(['user', 'resources', 'system', '加载更多']);

  continueListing();
  await settle();
  expect([titles().at(-1), tree.current.error?.message]).toEqual(['重试', '目录分页返回了重复内容，请重试']);
  // With a failed page the root's listing is incomplete, so a name that isn't in it may still
  // exist.
  expect(tree.current.isMissingPath('halvet://agent')).toBe(false);

  // The retry reads offset 50 again. This page has a new item and no nextOffset, so the action row
  // disappears.
  listDirectory.mockResolvedValueOnce(page(['agent']));
  continueListing();
  await waitFor(() => expect(titles()).toEqual(['user', 'agent', 'resources', 'system']));
});

test("a hit's directory that only leads to it can't be chosen", async () => {
  // Only the path ending in /a has a barrier. Its row gets it from the read of the hit's
  // ancestors.
  const fileInfo = async (uri: string) =>
    ({
      uri,
      isDirectory: true,
      isRead: false,
      barrier: uri.endsWith('/a') ? 'container' : undefined,
    }) as const;
  const { rows } = await browse({ searchDirectory: async () => page(['resources/a/b']), fileInfo }, 'b');
  expect(rows().map((row) => [row.title, isChoosable('sources', row)])).toEqual([
    ['resources', true],
    ['a', false],
    ['b', true],
  ]);
});

test('a search hit whose kind cannot be read stays as a row that cannot be chosen', async () => {
  const hits = page(['resources/a/denied', 'resources/a/b', 'resources/a/.overview.md']);
  // The two unused parameters give the recorded calls a third element in their type, which the
  // last check reads.
  const fileInfo = vi.fn(async (uri: string, _signal?: AbortSignal, _options?: object) => {
    if (uri.endsWith('denied')) throw new Error('Forbidden');
    return { uri, isDirectory: true, isRead: false };
  });
  // Without kinds in the hits, each one has to be read through fileInfo.
  const searchDirectory = async () => ({
    ...hits,
    items: hits.items.map((hit) => ({ ...hit, kind: undefined })),
  });
  const { tree, rows } = await browse({ searchDirectory, fileInfo }, 'a');

  expect(rows().map((row) => [row.title, row.node?.kind])).toEqual([
    ['resources', 'synthetic-directory'],
    ['a', 'synthetic-directory'],
    ['denied', undefined],
    ['b', 'directory'],
  ]);
  expect(tree.current.expandedPaths).toEqual(['halvet://resources', 'halvet://resources/a']);
  // Four reads: the hits "denied" and "b", and the ancestors "resources" and "resources/a", which
  // they share. The summary file causes none.
  expect(fileInfo.mock.calls.map((call) => call[2])).toEqual(Array(4).fill({ statOnly: true }));
});
