/*
 * Drives the rendered table as a user would: searching, filtering and editing the sync setting.
 * Elements are found by their Chinese texts, so a changed default text breaks these tests. The
 * update handler is a mock, and its recorded calls show exactly which fields are sent.
 */
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { applicationWrapper } from '../testing/application-wrapper';
import { importTask } from '../testing/compile-fixtures';
import { ImportTaskTableHost, type ImportTaskTableProps } from './import-task-table';

/**
 * The two rows differ in name and sync state, so that one search or one filter choice singles out
 * a row. The second has its own interval, which must not be sent when only the switch changes.
 */
const ROWS = [
  importTask({ name: 'Timetable' }),
  importTask({ name: 'reviews', isActive: false, watchInterval: 120 }),
];

afterEach(cleanup);

/**
 * Returns the element without rendering it, so that a test can pass new props to rerender and keep
 * the table's state.
 */
const table = (props: Partial<ImportTaskTableProps> = {}) => (
  <ImportTaskTableHost
    rows={ROWS}
    isLoading={false}
    loadError={false}
    searchKeyword=""
    resourceId="r"
    loadTaskList={() => {}}
    {...props}
  />
);
const showTable = (props?: Partial<ImportTaskTableProps>) =>
  render(table(props), { wrapper: applicationWrapper() });
/**
 * Reads the resource name column from the DOM in display order, so it also reflects which rows are
 * filtered out.
 */
const names = () =>
  [...document.querySelectorAll('.ant-table-row td:first-child')].map((cell) => cell.textContent);
/** Clicks the button around the text, because happy-dom submits no form for a click on what is inside one. */
const click = (text: string) => {
  const element = screen.getByText(text);
  fireEvent.click(element.closest('button') ?? element);
};
const openFilter = () => fireEvent.click(document.querySelector('th button')!);
const edit = (row: number) => fireEvent.click(screen.getAllByLabelText('编辑定时周期')[row]!);
const field = () => document.querySelector<HTMLInputElement>('[role="spinbutton"]')!;

test.each([
  ['no tasks', { rows: [] }, '暂无任务'],
  ['no tasks under a filter', { rows: [], scheduledOnly: true }, '暂无匹配的同步任务'],
  ['a first load', { rows: [], isLoading: true }, '加载中...'],
  ['a failed load', { rows: [], loadError: true }, '导入任务加载失败，请重试。重试'],
])('%s', (_, props, text) => {
  showTable(props);
  expect(document.querySelector('.kx-import-tasks__empty')?.textContent).toBe(text);
});

test('the search narrows the rows after a pause, and clearing it shows all at once', async () => {
  const { rerender } = showTable();
  rerender(table({ searchKeyword: ' tIME ' }));
  // Checked right after the rerender, before the pause has passed, so both rows must still be
  // there.
  expect(names()).toHaveLength(2);
  await waitFor(() => expect(names()).toEqual(['Timetable']));
  rerender(table());
  expect(names()).toHaveLength(2);
});

test('the filter applies only when it is confirmed', () => {
  showTable();
  openFilter();
  click('已开启定时同步');
  // The second click on the filter button closes it without confirming, which has to drop the
  // choice just made.
  openFilter();
  expect(names()).toHaveLength(2);

  openFilter();
  click('未开启定时同步');
  click('确定');
  // Only the unticked status is gone. Had the earlier unconfirmed choice survived, no row would be
  // left.
  expect(names()).toEqual(['Timetable']);

  openFilter();
  // Clearing takes effect at once, without 确定.
  click('清空');
  expect(names()).toHaveLength(2);
});

test.each(['', '1.5'])(
  'the interval "%s" stays and is refused, but not once the sync is off',
  async (value) => {
    const onUpdate = vi.fn(async () => {});
    showTable({ onUpdate });
    edit(0);
    fireEvent.change(field(), { target: { value } });
    // The range hint appears while typing for 1.5 but not for an empty field, which is refused
    // only on confirming.
    expect(screen.queryByText('请输入 1 到 2000 之间的整数') !== null).toBe(value !== '');
    click('确定');
    await screen.findByText('请输入有效的同步间隔');
    expect(onUpdate).not.toHaveBeenCalled();

    // Switching the sync off makes the invalid interval irrelevant: the update goes through and
    // holds isActive alone, without the bad value.
    fireEvent.click(screen.getByLabelText('定时同步', { selector: 'button' }));
    click('确定');
    await screen.findByText('更新成功');
    expect(onUpdate.mock.calls).toStrictEqual([[{ taskId: 'Timetable', isActive: false }]]);
  },
);

test('only a changed setting is sent', async () => {
  const onUpdate = vi.fn(async () => {});
  showTable({ onUpdate });
  edit(0);
  // Confirming without a change must not call the handler. The editor is then opened again for a
  // real change, so a single recorded call covers both parts.
  click('确定');
  edit(0);
  fireEvent.change(field(), { target: { value: '2' } });
  click('确定');
  await screen.findByText('更新成功');
  expect(onUpdate.mock.calls).toStrictEqual([[{ taskId: 'Timetable', watchInterval: 2880 }]]);
});

// The rejected request may have reached the server, so the table can't assume that the old value
// still stands there. Going back to it therefore counts as a change and is sent: 2 days as 2880
// first, then 1 day as 1440.
test('after a failed update, which may be stored all the same, the old value is sent', async () => {
  const onUpdate = vi.fn().mockRejectedValueOnce(new Error('Connection lost'));
  showTable({ onUpdate });
  edit(0);
  const earlier = field().value;
  for (const value of ['2', earlier]) {
    fireEvent.change(field(), { target: { value } });
    click('确定');
    // Waiting for each outcome keeps the second save from starting while the first is still
    // running.
    await screen.findByText(value === '2' ? 'Connection lost' : '更新成功');
  }
  expect(onUpdate.mock.calls.map(([update]) => update.watchInterval)).toEqual([2880, 1440]);
});

test('a running update is sent once, and its failure is told after the editor was closed', async () => {
  const onUpdate = vi.fn(() => Promise.reject(new Error('Too frequent')));
  showTable({ onUpdate });
  edit(1);
  fireEvent.click(screen.getByLabelText('定时同步', { selector: 'button' }));
  // The second confirmation comes while the first update is pending and must be ignored. Closing
  // the editor then must not swallow the error message.
  for (const button of ['确定', '确定', '关闭']) click(button);
  await screen.findByText('Too frequent');
  expect(onUpdate.mock.calls).toEqual([[{ taskId: 'reviews', isActive: true }]]);
});
