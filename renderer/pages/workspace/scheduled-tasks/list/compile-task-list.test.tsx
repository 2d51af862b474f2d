/*
 * Checks the compile task list at two levels: the search and arrange functions are called directly
 * on prepared rows, and the whole component is rendered and driven by clicks. Rows are built with
 * `toCompileTaskRow` from partial server items, so skill names, schedule labels and times are
 * derived as they are for real data. Rendered tests read the result back from the table's cells,
 * the toasts or the calls of a mock.
 */
import { NoticesProvider } from '@renderer/components/actions/notices';
import { cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { CompilationListItem } from '@workspace-ui/server/compile-records';
import { afterEach, expect, test, vi } from 'vitest';
import { fillPlaceholders } from '../model/translate';
import type { CursorPagination } from '../queries/use-cursor-pages';
import { compileConfig } from '../testing/compile-fixtures';
import { arrangeRows, NO_ARRANGEMENT, searchRows } from './arrange-rows';
import { CompileTaskList, type CompileTaskListProps } from './compile-task-list';
import { toCompileTaskRow } from './compile-task-row';

// `screen` and `cellsOf` look at the whole document, so a table left behind by one test would add
// its rows to the next.
afterEach(cleanup);

/**
 * No user root is passed, so `isForeignTask` returns false for every row built here, even for one
 * with an owner.
 */
const row = (name: string, fields: Partial<CompilationListItem> = {}) =>
  toCompileTaskRow(
    { name, toUri: 'halvet://resources/team/out', skillUri: '', autoUpdate: false, ...fields },
    fillPlaceholders,
  );

const DAILY = { frequency: 'daily', hour: 9, minute: 5 };
/**
 * Only "docs" is of the wiki type: the skill of "tools" merely contains the word, and "weekly"
 * names its skill by the SKILL.md file. "tools" has no time, which shows where the sort puts
 * unknown ones.
 */
const ROWS = [
  row('docs', { skillUri: 'halvet://agent/skills/wiki', updatedAtSeconds: 20, ownerUserId: 'ann' }),
  row('tools', { skillUri: 'halvet://resources/wiki-tools' }),
  row('weekly', { skillUri: 'halvet://agent/skills/daily-report/SKILL.md', updatedAtSeconds: 10 }),
];

/**
 * Each call makes new mocks, so a test that checks `onLoadMore` must keep the object it passed in.
 */
const paging = (fields: Partial<CursorPagination> = {}): CursorPagination => ({
  hasMore: false,
  loadedBatchCount: 1,
  isLoading: false,
  onLoadMore: vi.fn(),
  onRetry: vi.fn(),
  ...fields,
});

/**
 * The provider is needed because the list's auto-update hook calls `useNotices`. Props come last,
 * so a test can replace the default state.
 */
const list = (props: Partial<CompileTaskListProps>) => (
  <NoticesProvider>
    <CompileTaskList state={{ status: 'ready', tasks: ROWS }} {...props} />
  </NoticesProvider>
);

/**
 * Takes the zero-based position among the columns shown, so the result depends on `columnOrder`.
 * The class matches data rows only, not the placeholder row of an empty table.
 */
const cellsOf = (column: number) =>
  [...document.querySelectorAll('.ant-table-row')].map((tr) => tr.children[column]?.textContent);

// "docshalvet" is the name "docs" run together with the start of its target URI, so it would match
// if the fields were searched as one joined text. "ann" is an owner and counts only when owners
// are included.
test.each([
  [' WIKI ', false, ['docs', 'tools']],
  ['docshalvet', false, []],
  ['ann', false, []],
  ['ann', true, ['docs']],
])('searching for "%s" (owners too: %s)', (keyword, includeOwner, names) => {
  expect(searchRows(ROWS, keyword, includeOwner).map(({ name }) => name)).toEqual(names);
});

// The order of the chosen skill names doesn't change the order of the rows. A row without a time
// sorts as the oldest: first when ascending, last when descending.
test.each([
  [{ taskTypes: ['wiki'] }, ['docs']],
  [{ skillNames: ['wiki-tools', 'wiki'] }, ['docs', 'tools']],
  [{ sort: { field: 'updatedAt', order: 'ascend' } as const }, ['tools', 'weekly', 'docs']],
  [{ sort: { field: 'updatedAt', order: 'descend' } as const }, ['docs', 'weekly', 'tools']],
])('arranging by %j', (chosen, names) => {
  expect(arrangeRows(ROWS, { ...NO_ARRANGEMENT, ...chosen }).map(({ name }) => name)).toEqual(names);
});

// Zero is a known count and must not turn into a dash. 99 is the highest number shown as it is,
// and 100 is the first that is capped.
test('shows a count that is unknown as a dash, and a capped one as 99+', () => {
  const tasks = [undefined, 0, 99, 100].map((count) => row(`task ${count}`, { conflictFileCount: count }));
  render(list({ state: { status: 'ready', tasks }, columnOrder: ['conflictFileCount'] }));
  expect(cellsOf(0)).toEqual(['-', '0', '99', '99+']);
});

test('shortens paths, names the time zone of schedules, and opens the whole URI', async () => {
  const onOpenDirectory = vi.fn();
  const tasks = [row('docs', { skillUri: 'halvet://agent/skills/wiki', autoUpdate: true, schedule: DAILY })];
  render(list({ state: { status: 'ready', tasks }, onOpenDirectory }));
  // `getByText` throws if nothing matches, so the bare call is an assertion. Hour 9 and minute 5
  // must both be padded.
  screen.getByText('每日 09:05（北京时间）');
  await userEvent.click(screen.getByText('halvet://.../wiki'));
  expect(onOpenDirectory).toHaveBeenCalledWith('halvet://agent/skills/wiki/SKILL.md');
});

// The first click sorts ascending, so "tools", which has no time, leads. The notice needs both a
// sort and `hasMore`.
test('sorts by a click on a time column, and says so if only a part is loaded', async () => {
  render(list({ pagination: paging({ hasMore: true }) }));
  await userEvent.click(screen.getByRole('columnheader', { name: '最近执行时间' }));
  expect(cellsOf(0)).toEqual(['tools', 'weekly', 'docs']);
  screen.getByText('仅对已加载的任务排序，可继续加载更多。');
});

test('filters by the type that is ticked in the header', async () => {
  render(list({ columnOrder: ['name', 'taskType'] }));
  await userEvent.click(screen.getByRole('button', { name: '按任务类型筛选' }));
  await userEvent.click(screen.getByRole('checkbox', { name: 'Wiki' }));
  // antd puts a space between the characters of a two-character Chinese button label, so the name
  // has to be given with it.
  await userEvent.click(screen.getByRole('button', { name: '确 定' }));
  expect(cellsOf(0)).toEqual(['docs']);
});

// The first two cases differ only in `hasMore`: an empty list is called empty outright only when
// nothing is left to load. The last one expects the footer's notice, not the placeholder's text.
test.each<[Partial<CompileTaskListProps>, string]>([
  [{ state: { status: 'ready', tasks: [] } }, '暂无任务'],
  [{ state: { status: 'ready', tasks: [] }, pagination: paging({ hasMore: true }) }, '暂无编译任务'],
  [{ state: { status: 'unavailable' } }, '暂时无法查看编译任务记录'],
  [{ state: { status: 'error' } }, '编译任务加载失败'],
  [{ searchKeyword: 'zzz' }, '暂无匹配的编译任务'],
  [
    { searchKeyword: 'zzz', pagination: paging({ hasMore: true }) },
    '搜索范围为已加载目录，可继续加载更多目录。',
  ],
])('explains an empty table, case %#', (props, text) => {
  render(list(props));
  expect(screen.queryByText(text)).not.toBeNull();
});

// "paused" has its update switched off but keeps its schedule, so it can be restarted. "once" has
// neither, and no `onOpenSchedule` is given that could offer it something.
test('only a task with a schedule has a menu', () => {
  const tasks = [row('once'), row('paused', { schedule: DAILY })];
  render(list({ state: { status: 'ready', tasks }, onSetAutoUpdate: vi.fn() }));
  expect(screen.getAllByLabelText(/的更多操作/).map((button) => button.getAttribute('aria-label'))).toEqual([
    'paused 的更多操作',
  ]);
});

// 01:05 UTC is 09:05 in Beijing. An unreadable slot drops the time from the text, and the anchors
// keep that case from matching the longer message. In the last case the server answers "off" to a
// restart, and the toast has to follow the answer.
test.each([
  [{ autoUpdate: true, nextTriggeredSlot: '2030-01-02T01:05:00Z' }, /下次更新时间 2030\/01\/02.*09:05/],
  [{ autoUpdate: true, nextTriggeredSlot: 'soon' }, /^已重启自动更新$/],
  [{ autoUpdate: false }, /^已关闭自动更新$/],
])('a restart survives a failure, then reports what the server saved: %j', async (saved, toast) => {
  const tasks = [row('paused', { schedule: DAILY })];
  const onSetAutoUpdate = vi
    .fn()
    .mockRejectedValueOnce(new Error('No way'))
    .mockResolvedValue(compileConfig(saved));
  render(list({ state: { status: 'ready', tasks }, onSetAutoUpdate }));
  await userEvent.click(screen.getByLabelText('paused 的更多操作'));
  await userEvent.click(screen.getByText('重启自动更新'));
  const dialog = within(await screen.findByRole('dialog'));

  await userEvent.click(dialog.getByText('确定重启'));
  await screen.findByText('No way');
  // The same dialog element is used again, so this works only if the failure left it open.
  await userEvent.click(dialog.getByText('确定重启'));
  await screen.findByText(toast);
  // Both attempts ask for `true`: the failed one must not flip the value that the retry sends.
  expect(onSetAutoUpdate.mock.calls).toEqual([
    [tasks[0], true],
    [tasks[0], true],
  ]);
});

// Two rows fill one page of two, so page 2 is offered only because more can be loaded. Clicking it
// has to request the next batch.
test('in numbered mode, choosing an unloaded page loads it, and a search returns to the first', async () => {
  const numbered = (count: number, pagination: CursorPagination, searchKeyword = '') =>
    list({
      state: { status: 'ready', tasks: Array.from({ length: count }, (_, index) => row(`task ${index}`)) },
      paginationMode: 'numbered',
      pager: { pageSize: 2 },
      pagination,
      searchKeyword,
    });
  const first = paging({ hasMore: true });
  const { rerender } = render(numbered(2, first));
  await userEvent.click(screen.getByLabelText('Page 2'));
  expect(first.onLoadMore).toHaveBeenCalledOnce();

  // The third row has arrived, and the page chosen earlier now shows it without another click.
  rerender(numbered(3, paging({ loadedBatchCount: 2 })));
  await waitFor(() => expect(cellsOf(0)).toEqual(['task 2']));
  // The keyword matches all three rows, so page 2 would still exist. The return to page 1
  // therefore comes from the changed search, not from a lack of rows.
  rerender(numbered(3, paging({ loadedBatchCount: 2 }), 'task'));
  await waitFor(() => expect(cellsOf(0)).toEqual(['task 0', 'task 1']));
});
