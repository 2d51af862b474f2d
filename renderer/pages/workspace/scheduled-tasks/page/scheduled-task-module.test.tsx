/*
 * Renders the whole module on a fake data source and checks what a user sees across loading,
 * polling, tabs, editions and scopes. `showPage` builds the source, the query client and the
 * wrapper, and returns a way to render again with changed props. The last test needs no page, as
 * it calls the two connection functions directly. Texts are matched in Chinese, the defaults
 * passed to the translate function.
 */
import type { WorkspaceSnapshot } from '@shared/connections';
import { QueryClient } from '@tanstack/react-query';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { CompilationListItem } from '@workspace-ui/server/compile-records';
import { afterEach, expect, test, vi } from 'vitest';
import type { CompileDataSource } from '../model/compile-data-source';
import { TEAM_COMPILE_SKILL_URI } from '../model/compile-task-type';
import { applicationWrapper } from '../testing/application-wrapper';
import { importTask } from '../testing/compile-fixtures';
import { taskScopeOf, workspaceEditionOf } from './connection-scope';
import { ScheduledTaskModule, type ScheduledTaskModuleProps } from './scheduled-task-module';

afterEach(cleanup);

/**
 * The empty skill URI marks an ordinary task.
 */
const item = (name: string, ownerUserId: string, skillUri = ''): CompilationListItem => ({
  name,
  ownerUserId,
  skillUri,
  toUri: 'halvet://resources/out',
  autoUpdate: false,
});
/**
 * Ann's 'notes' is there twice on purpose. Rows are keyed by owner and name, so these four items
 * make three rows, two of them called 'notes'.
 */
const ITEMS = [
  item('notes', 'bob'),
  item('notes', 'ann'),
  item('notes', 'ann'),
  item('team', 'ann', TEAM_COMPILE_SKILL_URI),
];

/**
 * `overrides` replaces whole members of the data source. By default it has no `readUserRoot`, so
 * the page can't tell whose tasks are foreign.
 */
function showPage(props: Partial<ScheduledTaskModuleProps> = {}, overrides: Partial<CompileDataSource> = {}) {
  const dataSource: CompileDataSource = {
    listImports: vi.fn(async () => [importTask()]),
    listCompilations: vi.fn(async () => ({ items: ITEMS })),
    compilation: { readConfig: vi.fn(), readRun: vi.fn() },
    ...overrides,
  };
  const queries = new QueryClient();
  const view = (changes: Partial<ScheduledTaskModuleProps>) => (
    <ScheduledTaskModule
      scope={{ resourceId: 'first', userId: 'ann' }}
      dataSource={dataSource}
      renderCompilationDetails={({ name, listedOwnerUserId }) => `Details of ${name} by ${listedOwnerUserId}`}
      {...props}
      {...changes}
    />
  );
  const { rerender } = render(view({}), { wrapper: applicationWrapper(queries) });
  return {
    dataSource,
    queries,
    // Changes apply to the first props, not to those of the last call, so `change({})` goes back
    // to the start.
    change: (changes: Partial<ScheduledTaskModuleProps>) => rerender(view(changes)),
  };
}

const OTHER_SCOPE = { scope: { resourceId: 'second', userId: 'ann' } };

test("only the shown tab's list is read, and each tab keeps its own keyword", async () => {
  const { dataSource } = showPage();
  await screen.findByText('timetable');
  // The import rows are on screen by now, so a request for the hidden tab would already have been
  // made.
  expect(dataSource.listCompilations).not.toHaveBeenCalled();
  fireEvent.change(screen.getByLabelText('搜索导入任务'), { target: { value: 'time' } });

  fireEvent.click(screen.getByText('上下文编译'));
  // Checked straight after the click, before the compile list arrives, while the field is still
  // disabled.
  expect(screen.getByLabelText('搜索编译任务')).toMatchObject({ value: '', disabled: true });
  await screen.findByText('team');
  fireEvent.click(screen.getByText('数据源导入'));
  expect(screen.getByLabelText('搜索导入任务')).toMatchObject({ value: 'time' });
});

// The mock answers in order: the first load fails, the retry succeeds, and later calls fail.
test('a failed first load offers a retry, and a failed reload keeps the rows and tells their age', async () => {
  const listImports = vi
    .fn(() => Promise.reject(new Error('Down')) as ReturnType<CompileDataSource['listImports']>)
    .mockRejectedValueOnce(new Error('Down'))
    .mockResolvedValueOnce([importTask()]);
  const { queries, change } = showPage({}, { listImports });
  fireEvent.click(await screen.findByText('重试'));
  await screen.findByText('timetable');
  // `invalidateQueries` resolves even if the refetch fails, so this line doesn't throw.
  await queries.invalidateQueries();
  // First load, click and reload make three. An automatic retry would raise the count.
  expect(listImports).toHaveBeenCalledTimes(3);
  change({});
  screen.getByText('timetable');
  screen.getByText(/^自 \d\d:\d\d 起未更新$/);
  screen.getByText('Down');
});

test('the compile list is polled, and tells how old its rows are until a poll succeeds', async () => {
  // `shouldAdvanceTime` lets the fake clock move with real time, without which the `findByText`
  // below could wait forever.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    const listCompilations = vi
      .fn(async () => ({ items: ITEMS }))
      .mockResolvedValueOnce({ items: ITEMS })
      .mockRejectedValueOnce(new Error('Down'));
    showPage({ activeTab: 'compile' }, { listCompilations });
    await screen.findByText('team');
    // Just over thirty seconds is enough for one poll, and this one fails. The next step lets
    // another succeed, which removes the message.
    await act(() => vi.advanceTimersByTimeAsync(30_500));
    screen.getByText('Down');
    screen.getByText('team');
    await act(() => vi.advanceTimersByTimeAsync(30_500));
    expect(screen.queryByText('Down')).toBeNull();
  } finally {
    // In `finally`, so that a failed check doesn't leave fake timers to later tests.
    vi.useRealTimers();
  }
});

test.each([
  ['is known', async () => 'halvet://user/ann', 1],
  ["isn't known", async () => undefined, 2],
])(
  "while the user %s, a colleague's task of the same name has as many controls: %#",
  async (_, readUserRoot, buttons) => {
    showPage({ activeTab: 'compile' }, { readUserRoot });
    await waitFor(() =>
      expect(screen.getAllByText('notes', { selector: 'button *, button' })).toHaveLength(buttons),
    );
    // The colleague's row stays visible in both cases, and only its controls differ.
    expect(screen.getAllByText('notes')).toHaveLength(2);
    // The extra one belongs to the 'team' row. With a known user that makes 1 + 1 = 2, otherwise 2
    // + 1 = 3.
    expect(screen.getAllByText('详情')).toHaveLength(buttons + 1);
  },
);

test.each([
  ['enterprise', true],
  ['personal', false],
] as const)('in the %s edition, team tasks are offered: %s', async (workspaceEdition, isOffered) => {
  // Selecting by row key skips the list's edition filter, so this also tests the separate check
  // before the details are drawn.
  const selection = {
    selectedCompilation: { name: 'team', rowKey: '["ann","team"]' },
    onCompilationChange() {},
  };
  showPage({ activeTab: 'compile', workspaceEdition, ...selection });
  // Waiting for these rows first proves that the list has loaded, so a missing 'team' is not just
  // late.
  expect(await screen.findAllByText('notes')).toHaveLength(2);
  expect(screen.queryByText('team') !== null).toBe(isOffered);
  expect(screen.queryByText(/Details of team/) !== null).toBe(isOffered);
});

test('another scope closes the details, and going back does not reopen them', async () => {
  const { change } = showPage({ activeTab: 'compile' });
  // The first 'notes' is Bob's, because the merged list keeps the order of the items.
  fireEvent.click((await screen.findAllByText('notes'))[0]!);
  screen.getByText('Details of notes by bob');
  change(OTHER_SCOPE);
  expect(screen.queryByText(/Details/)).toBeNull();
  change({});
  expect(screen.queryByText(/Details/)).toBeNull();
});

test("a host's selection by name means the user's own task, and is cleared once in another scope", async () => {
  const onCompilationChange = vi.fn();
  const { change } = showPage({
    activeTab: 'compile',
    selectedCompilation: { name: 'notes' },
    onCompilationChange,
  });
  // Bob's task of that name comes first in the list, so a match by name alone would show his.
  await screen.findByText('Details of notes by ann');
  change(OTHER_SCOPE);
  // The second render in the new scope must not report the cleared selection again.
  change(OTHER_SCOPE);
  // Only once the new scope's rows are there does the absence of details mean anything.
  await waitFor(() => expect(screen.getAllByText('notes')).toHaveLength(2));
  expect(screen.queryByText(/Details/)).toBeNull();
  // One call with one argument, `undefined`. The host's prop still names 'notes', yet the details
  // stay closed.
  expect(onCompilationChange.mock.calls).toEqual([[undefined]]);
});

test('the scope and edition follow the connection', () => {
  const byKey: WorkspaceSnapshot = {
    connected: true,
    mode: 'api-key',
    connectionLabel: '',
    baseUrl: 'http://s',
    libraries: [],
    selection: null,
    profileId: '',
    targetKey: '',
  };
  expect(taskScopeOf(byKey)).toEqual({
    accountId: 'default',
    resourceId: 'http://s',
    userId: 'default',
    server: 'http://s',
  });
  // With no libraries at all, the edition is 'enterprise'.
  expect(workspaceEditionOf(byKey)).toBe('enterprise');

  // The selected library isn't in the list, so the edition comes from the first library, while the
  // scope keeps the id 'gone'.
  const byEmail: WorkspaceSnapshot = {
    ...byKey,
    mode: 'email',
    libraries: [{ id: 'own', name: '', edition: 'personal', spaces: [] }],
    selection: {
      libraryId: 'gone',
      spaceId: 'space',
      userId: 'ann',
      libraryName: '',
      spaceName: '',
      userName: '',
    },
  };
  expect(taskScopeOf(byEmail)).toEqual({ accountId: 'space', resourceId: 'gone', userId: 'ann' });
  expect(workspaceEditionOf(byEmail)).toBe('personal');
});
