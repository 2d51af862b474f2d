/*
 * Tests the query hooks and cache helpers against data sources whose answers and failures each
 * test scripts in memory. Hooks run through `renderQuery`, which supplies a query client, while
 * helpers that take a client are called directly. Loads are asynchronous, so a test waits for one
 * state to show before it triggers the next step.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import type { CompileRuntimeTask } from '@workspace-ui/server/compile-records';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import type { CompilationSource, CompileDataSource } from '../model/compile-data-source';
import { TEAM_COMPILE_SKILL_URI } from '../model/compile-task-type';
import { compileConfig, compileRun } from '../testing/compile-fixtures';
import { annotateConflictCounts } from './annotate-conflict-counts';
import { pollInterval } from './poll-interval';
import { writeRuntimeTask } from './runtime-task-cache';
import { useCompilationList } from './use-compilation-list';
import { useCompileTaskDetails } from './use-compile-task-details';
import { useCursorPages } from './use-cursor-pages';
import { useImportTasks } from './use-import-tasks';

const SCOPE = { accountId: 'a', resourceId: 'r', userId: 'ann' };

/**
 * Creates a client for each call, so no cached data passes from one test to another. The client is
 * returned too, for tests that invalidate queries themselves.
 */
function renderQuery<Result>(hook: () => Result) {
  const queries = new QueryClient();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queries}>{children}</QueryClientProvider>
  );
  return { queries, result: renderHook(hook, { wrapper }).result };
}

test('a cursor that repeats ends the paging with an error', async () => {
  // Each page names the same next cursor. The first page makes 'again' look valid, and the second,
  // read with 'again', returns it once more.
  const read = vi.fn(async () => ({ nextCursor: 'again' }));
  const { result } = renderQuery(() => useCursorPages({ queryKey: ['pages'], enabled: true, read }));
  await waitFor(() => expect(result.current.pagination.hasMore).toBe(true));
  const { onLoadMore } = result.current.pagination;
  // Both calls come from one captured callback before the hook renders again, like a double click.
  act(() => {
    onLoadMore();
    onLoadMore();
  });
  await waitFor(() => expect(result.current.pagination.error).toBe('分页游标重复，请重新加载'));
  expect(result.current.pagination.hasMore).toBe(false);
  // One read for the first page and one for 'again': the second `onLoadMore` starts no read of its
  // own.
  expect(read).toHaveBeenCalledTimes(2);
});

test('a failed page leaves the loaded ones and can be read again', async () => {
  // The first read gives a page with a cursor, the second fails, and later ones give a last page
  // without a cursor. Two pages at the end show that the retry added the second page and kept the
  // first.
  const read = vi
    .fn()
    .mockResolvedValueOnce({ nextCursor: '2' })
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue({});
  const { result } = renderQuery(() => useCursorPages({ queryKey: ['pages'], enabled: true, read }));
  await waitFor(() => expect(result.current.pagination.hasMore).toBe(true));
  act(result.current.pagination.onLoadMore);
  await waitFor(() => expect(result.current.pagination.error).toBe('加载下一页失败，请重试'));
  act(result.current.pagination.onRetry);
  await waitFor(() => expect(result.current.pages).toHaveLength(2));
});

const item = (ownerUserId: string, toUri: string) => ({
  name: 'wiki',
  ownerUserId,
  toUri,
  skillUri: '',
  autoUpdate: true,
});

// Three rows have two distinct targets, so two searches are expected. The failed search for 'bad'
// must not fail the whole list.
test('each target is searched once, and a failed search gives no count', async () => {
  const count = vi.fn(async (uri: string) => (uri === 'good' ? 0 : Promise.reject(new Error())));
  const dataSource: CompileDataSource = {
    listImports: vi.fn(),
    listCompilations: async () => ({ items: [item('a', 'good'), item('b', 'good'), item('c', 'bad')] }),
    countCompilationConflicts: count,
  };
  const { result } = renderQuery(() => useCompilationList(SCOPE, dataSource, true));
  await waitFor(() => expect(result.current.pages).toHaveLength(1));
  // A count of 0 is a result and must stay distinct from undefined, which stands for a failed
  // search.
  expect(result.current.pages[0]!.items.map((row) => row.conflictFileCount)).toEqual([0, 0, undefined]);
  expect(count).toHaveBeenCalledTimes(2);
});

test('a reload that interrupts a conflict search still gets its count', async () => {
  // Replaced by the resolver of the pending search, so the test decides when the search ends:
  // here, after the first load was aborted.
  let answer = (_conflicts: number) => {};
  const count = vi.fn(async (_uri: string, signal?: AbortSignal) => {
    const conflicts = await new Promise<number>((resolve) => {
      answer = resolve;
    });
    // Throws if aborting the load also aborted the search, in which case the second load would get
    // no count.
    signal?.throwIfAborted();
    return conflicts;
  });
  const queries = new QueryClient();
  const annotate = (signal: AbortSignal) =>
    annotateConflictCounts([item('a', 'wiki')], { queries, scope: SCOPE, count, signal });
  const firstLoad = new AbortController();
  const interrupted = annotate(firstLoad.signal);
  await waitFor(() => expect(count).toHaveBeenCalled());
  // Aborted while the search is still pending. The second load has the same target and client, so
  // it gets its count from that search instead of depending on a new one.
  firstLoad.abort();
  const reloaded = annotate(new AbortController().signal);
  answer(3);
  // The first load rejects although its search succeeds, because it checks its own signal again
  // after the searches.
  await expect(interrupted).rejects.toThrow();
  expect(await reloaded).toMatchObject([{ conflictFileCount: 3 }]);
});

// The list answers once and then never again, so the reload after the save stays pending. The
// changed switch can therefore come only from the direct write to the cache. Both rows are named
// 'wiki', so matching by name alone would switch both.
test("the switch changes only its owner's row, before the list is read again", async () => {
  const dataSource: CompileDataSource = {
    listImports: vi.fn(),
    listCompilations: vi
      .fn(() => new Promise<never>(() => {}))
      .mockResolvedValueOnce({ items: [item('ann', 'a'), item('bob', 'b')] } as never),
    setCompilationAutoUpdate: async () => compileConfig({ autoUpdate: false }),
  };
  const { result } = renderQuery(() => useCompilationList(SCOPE, dataSource, true));
  const switches = () => result.current.pages[0]?.items.map((row) => row.autoUpdate);
  await waitFor(() => expect(switches()).toEqual([true, true]));
  await act(() => result.current.setAutoUpdate!({ name: 'wiki', autoUpdate: false, ownerUserId: 'bob' }));
  await waitFor(() => expect(switches()).toEqual([true, false]));
});

test('after a lost response, the lists show what the server has stored', async () => {
  let isOn = true;
  // Stores the change and then fails, as when the connection drops after the server has saved. The
  // lists read `isOn`, so they show false only if a failed change also makes them load again.
  const loseResponse = async () => {
    isOn = false;
    throw new Error('Connection reset');
  };
  const dataSource = {
    listImports: async () => [{ taskId: 't', isActive: isOn }],
    listCompilations: async () => ({ items: [{ ...item('ann', 'a'), autoUpdate: isOn }] }),
    updateImport: loseResponse,
    setCompilationAutoUpdate: loseResponse,
  } as unknown as CompileDataSource;
  // Both hooks run in one render so that they share a client.
  const { result } = renderQuery(() => ({
    compilations: useCompilationList(SCOPE, dataSource, true),
    imports: useImportTasks(SCOPE, dataSource, true),
  }));
  const shown = () => [
    result.current.compilations.pages[0]?.items[0]?.autoUpdate,
    result.current.imports.query.data?.[0]?.isActive,
  ];
  await waitFor(() => expect(shown()).toEqual([true, true]));
  const { compilations, imports } = result.current;
  await expect(compilations.setAutoUpdate!({ name: 'wiki', autoUpdate: false })).rejects.toThrow();
  await expect(imports.update({ taskId: 't', isActive: false })).rejects.toThrow();
  await waitFor(() => expect(shown()).toEqual([false, false]));
});

/**
 * Lists a single task, 'wiki', with the given skill. `satisfies` checks the shape but keeps the
 * mock types, so tests can still change the answer of `readConfiguration`.
 */
const sourceWith = (skillUri: string) =>
  ({
    listConfigs: async () => ({ items: [{ compileName: 'wiki', skillUri, toUri: '' }] }),
    readConfiguration: vi.fn(async () => compileConfig()),
    readRuns: async () => ({ runs: [] }),
    readConfig: vi.fn(),
    readRun: vi.fn(),
  }) satisfies CompilationSource;

// The listed task has the team's skill, so the error must come from the check of the list, before
// any configuration is read.
test('a personal workspace never reads a team task', async () => {
  const source = sourceWith(TEAM_COMPILE_SKILL_URI);
  const { result } = renderQuery(() => useCompileTaskDetails(SCOPE, source, 'wiki', undefined, 'personal'));
  await waitFor(() =>
    expect(result.current.configError?.message).toMatch('unavailable in personal workspaces'),
  );
  expect(source.readConfiguration).not.toHaveBeenCalled();
});

test.each([
  ['a recent run', compileRun(), true],
  ['a run that the history no longer shows', compileRun({ createdAtSeconds: 1000 }), false],
])('after %s, more runs are offered: %s', async (_, last, hasMore) => {
  // The cursor is '2' in both cases, so only the age of the page's last run can decide whether
  // more runs are offered.
  const source = {
    ...sourceWith(''),
    readRuns: async () => ({ runs: [compileRun(), last], nextCursor: '2' }),
  };
  const { result } = renderQuery(() => useCompileTaskDetails(SCOPE, source, 'wiki'));
  await waitFor(() => expect(result.current.history.pages).toHaveLength(1));
  expect(result.current.historyPagination.hasMore).toBe(hasMore);
});

test.each([
  ["one's own task keeps", undefined, true],
  ["another user's task hides", 'bob', false],
])('after a failed refresh, %s its configuration', async (_, taskOwnerUserId, isShown) => {
  // The first read succeeds and the refresh is denied. TanStack Query keeps the earlier data after
  // a failed refetch, so for another user's task the hook itself has to withhold it.
  const source = sourceWith('');
  const { result, queries } = renderQuery(() =>
    useCompileTaskDetails({ ...SCOPE, taskOwnerUserId }, source, 'wiki'),
  );
  await waitFor(() => expect(result.current.config).toBeDefined());
  source.readConfiguration.mockRejectedValue(new Error('Denied'));
  await act(() => queries.invalidateQueries());
  await waitFor(() => expect(result.current.configError).toBeDefined());
  expect(Boolean(result.current.config)).toBe(isShown);
});

// A finished cached task stays even against a newer report. Among unfinished ones the later time
// wins: a report from 50 loses to the cache from 100, and one from 200 replaces it. A finished
// report wins even from time 50, because a finished task can't become active again.
test.each([
  ['completed', 'running', 200, 'completed'],
  ['cancelling', 'running', 50, 'cancelling'],
  ['running', 'cancelling', 200, 'cancelling'],
  ['running', 'failed', 50, 'failed'],
])('a task cached as %s at time 100 and reported as %s at %i is %s', (cached, reported, time, status) => {
  const queries = new QueryClient();
  const task = (taskStatus: string) => ({ taskId: 't', status: taskStatus }) as CompileRuntimeTask;
  writeRuntimeTask(queries, SCOPE, task(cached), 100);
  expect(writeRuntimeTask(queries, SCOPE, task(reported), time).status).toBe(status);
});

// After a success the failure count is ignored, so 5 still gives 30 s. In the error state the
// exponent is the count minus 1, limited to 2: 1 gives 30 s, 2 gives 60 s, and 9 gives 30 × 4 =
// 120 s.
test.each([
  ['success', 5, 30],
  ['error', 1, 30],
  ['error', 2, 60],
  ['error', 9, 120],
] as const)('after a %s and %i failures, the next poll is in %i s', (status, errorUpdateCount, seconds) => {
  expect(pollInterval({ status, errorUpdateCount })).toBe(seconds * 1000);
});
