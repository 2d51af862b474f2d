/*
 * Pins down the rules by which task snapshots become notices: which tasks get one, what title,
 * description and buttons it shows, and which calls a button leads to. Each table row merges a few
 * fields over one base task, a resource import followed by a tool, so a row names only what
 * differs from it. The functions are called directly and nothing is rendered. The expected texts
 * are the Chinese ones given to `translate` in the notice texts.
 */
import type { TaskOrigin, TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { expect, test, vi } from 'vitest';
import { selectTaskNotices } from './select-task-notices';
import { handleTaskNoticeAction } from './task-notice-action';
import { taskNoticeContent } from './task-notice-content';

/**
 * The base has no status, so a row without one describes a task whose state is still unknown.
 */
const task = (more: Partial<TaskSnapshot>): TaskSnapshot => ({
  key: 'k',
  id: '1',
  kind: 'resource',
  origins: ['tool'],
  ...more,
});
/**
 * `as const` keeps the status a literal type; otherwise it would widen to `string` when spread
 * into a snapshot.
 */
const completed = { status: 'completed', uri: 'halvet://a' } as const;

test.each<[string, Partial<TaskSnapshot>, boolean]>([
  ['an import by a tool, while it runs', { status: 'running' }, false],
  ['an import by a tool, at its end', completed, true],
  ['an upload of the host', { status: 'running', origins: ['host'] }, true],
  ['a skill that a tool installs', { kind: 'skill' }, true],
  ['a command of the console', { ...completed, origins: ['command'] }, false],
  ['a task that a command and then a tool followed', { ...completed, origins: ['command', 'tool'] }, true],
  ['a compile task that nothing is known of', { kind: 'compile' }, false],
  ['a compile task that is missing', { kind: 'compile', queryError: { code: 'not-found' } }, true],
])('%s: %o gets a notice: %s', (_, details, expected) => {
  // One task can fill at most one key, so a size of 1 means a notice and 0 means none.
  expect(selectTaskNotices([task(details)], false, {}).size === 1).toBe(expected);
});

test('a shared notice shows its most informative task', () => {
  const tasks = [
    task({ id: 'runs', origins: ['host'] }),
    task({ id: 'done', ...completed }),
    task({ id: 'same', ...completed }),
  ];
  // All three tasks share the key `n`. The completed one must win over the running one before it,
  // and between two equally informative tasks the earlier one, `done`, stays.
  expect(selectTaskNotices(tasks, false, { getKey: () => 'n' }).get('n')?.id).toBe('done');
  // These origins do get a notice in the table above, where the flag is false; with the flag true
  // the same task must be dropped.
  const first: TaskOrigin[] = ['command', 'tool'];
  expect(selectTaskNotices([task({ ...completed, origins: first })], true, {}).size).toBe(0);
  expect(selectTaskNotices(tasks, false, { delegate: () => true }).size).toBe(0);
});

/**
 * Completed and failed entries are counted apart: `counts(3, 2)` accounts for all five, while
 * `counts(2, 0)` leaves three open.
 */
const counts = (done: number, failed: number) => ({ counts: { completed: done, total: 5, failed } });

test.each<[Partial<TaskSnapshot>, string, string, string[]]>([
  [counts(2, 0), '数据导入中', '处理中，已完成 2/5', []],
  [completed, '数据导入成功', '可查看结果', ['open-result']],
  [{ ...completed, origins: ['wiki-save-index'] }, '文件索引更新完成', '文件 URI', ['open-result']],
  [{ status: 'failed', error: 'full' }, '数据导入失败', 'full', ['retry']],
  [
    { ...completed, status: 'failed', ...counts(3, 2) },
    '数据导入部分完成',
    '部分条目失败，可重试或查看结果',
    ['open-result', 'retry'],
  ],
  [{ status: 'cancelled', kind: undefined }, '任务已取消', '', []],
  [{ kind: 'compile', queryError: { code: 'not-found' } }, '未找到任务', '', ['requery']],
])('%o is shown as %j', (details, title, description, actions) => {
  // `true` stands for a host that handles actions, without which the rows with `retry` could not
  // pass.
  const content = taskNoticeContent(task(details), true);
  expect([content.title, content.description, content.actions.map(({ id }) => id)]).toEqual([
    title,
    description,
    actions,
  ]);
});

test('without a host that handles actions, a failed task has no retry button', () => {
  const content = taskNoticeContent(task({ status: 'failed' }), false);
  expect(content.actions.map(({ id }) => id)).not.toContain('retry');
});

test.each<[string, Partial<TaskSnapshot>, string[]]>([
  ['open-result', { ...completed, ...counts(5, 0) }, ['hide', 'open']],
  ['open-result', { ...completed, ...counts(3, 2) }, ['open']],
  ['open-result', { uri: 'javascript:alert(1)' }, ['hide']],
  ['open-result', {}, ['host']],
  ['requery', {}, ['requery']],
  ['retry', completed, ['host']],
])('%s on %o does %j', (action, details, expected) => {
  // Collects the names in call order, so a row checks the sequence as well: `['hide', 'open']`
  // fails if the result opens first.
  const done: string[] = [];
  // `void` discards the new length that `push` returns, so the mock returns undefined.
  const log = (name: string) => vi.fn(() => void done.push(name));
  handleTaskNoticeAction(task(details), action, {
    tracker: { requery: log('requery') },
    openUri: log('open'),
    hide: log('hide'),
    onHostAction: log('host'),
  });
  expect(done).toEqual(expected);
});
