/*
 * Tests the timeline through its rendered text and buttons, plus the duration format on its own.
 * The two factories build a shell command and a read, which is what decides whether neighbours are
 * grouped. The helpers rely on the order of buttons on the page: the timeline's header comes
 * first, and the rows follow.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { formatActivityDuration } from './activity-formats';
import type { ActivityItem, ActivityStatus, CommandItem } from './activity-item';
import { ActivityTimeline } from './activity-timeline';

/**
 * Without actions this counts as a shell command. The id doubles as the command, so the text "$ d"
 * identifies item d.
 */
const run = (id: string, status: ActivityStatus = 'success'): CommandItem => ({
  id,
  type: 'command',
  status,
  command: id,
  actions: [],
});
/**
 * A single read action keeps the item out of the shell groups and makes it end a run.
 */
const read = (id: string, status: ActivityStatus = 'success'): CommandItem => ({
  ...run(id, status),
  actions: [{ type: 'read', path: `src/${id}` }],
});
/**
 * Skips the header button, and so returns the rows along with any buttons inside open details.
 */
const titles = () =>
  screen
    .getAllByRole('button')
    .slice(1)
    .map(({ textContent }) => textContent);
const isOpen = () => screen.getAllByRole('button')[0]!.getAttribute('aria-expanded') === 'true';

afterEach(cleanup);

test('consecutive shell runs form a group, and a malformed item is shown by its type', () => {
  const malformed = { id: 'e', type: 'webSearch', status: 'success' } as const;
  render(<ActivityTimeline defaultExpanded items={[run('a'), run('b'), read('c'), run('d'), malformed]} />);
  // Items a and b merge, c ends the run, and d stays single. The last item lacks a query, so it
  // fails the web search guard and shows its bare type.
  expect(titles()).toEqual(['已运行 2 条命令', '已读取1 个文件', '已运行命令', 'webSearch']);
});

test.each<[ActivityStatus]>([['queued'], ['declined'], ['failed'], ['pendingApproval']])(
  'nothing that is %s is called done',
  (status) => {
    const change: ActivityItem = {
      id: 'f',
      type: 'fileChange',
      status,
      changes: [{ path: 'x', kind: 'add' }],
    };
    // Covers the title paths in one go: a and b as a group, c as a read, d as a lone shell
    // command, and a file change.
    const items = [run('a', status), run('b', status), read('c', status), run('d', status), change];
    const { container } = render(
      <ActivityTimeline
        defaultExpanded
        items={items}
        expandedItemIds={['command-run-group-a-b', 'd', 'f']}
      />,
    );
    // Proves that the details are on the page, since the negative check below would also pass on
    // an empty one.
    expect(container.textContent).toContain('$ d');
    expect(container.textContent).not.toMatch(/已运行|已读取|已创建|成功/);
  },
);

test('the timeline follows the status until the user has clicked its header', () => {
  const { rerender } = render(<ActivityTimeline items={[run('a', 'running')]} />);
  expect(isOpen()).toBe(true);
  rerender(<ActivityTimeline items={[run('a')]} />);
  expect(isOpen()).toBe(false);
  // The timeline is closed at this point, so the click stores "open" as the user's choice. The
  // next render succeeds as well, which would close it without that choice.
  fireEvent.click(screen.getByText('已处理'));
  rerender(<ActivityTimeline items={[run('a'), read('b')]} />);
  expect(isOpen()).toBe(true);
});

test('an approval offers only its decisions, and reaches both callbacks', () => {
  const item: CommandItem = {
    ...read('a', 'pendingApproval'),
    approval: { decisions: ['approveForSession'] },
    output: '1\n2\n3',
  };
  const [onApproveCommand, onItemEvent] = [vi.fn(), vi.fn()];
  render(
    <ActivityTimeline
      items={[item]}
      maxOutputLines={2}
      onApproveCommand={onApproveCommand}
      onItemEvent={onItemEvent}
    />,
  );
  // Button 0 is the header, so button 1 is the row of the item, which has to be opened before its
  // approval box exists.
  fireEvent.click(screen.getAllByRole('button')[1]!);
  // Three lines of output with a limit of two leave one line over, hence the "1" in the button.
  expect(titles().slice(1)).toEqual(['Approve session', 'Show 1 more lines']);
  fireEvent.click(screen.getByText('Approve session'));
  expect(onApproveCommand).toHaveBeenCalledWith('a', 'session');
  expect(onItemEvent).toHaveBeenCalledWith('command.approve', item, { scope: 'session' });
});

test.each([
  ['contentAllowed', true],
  ['hidden', false],
])('reasoning with the visibility %s shows its content: %s', (visibility, shown) => {
  // The running status opens the timeline, so the item is rendered without a click.
  render(
    <ActivityTimeline
      items={[
        {
          id: 'a',
          type: 'reasoning',
          status: 'running',
          summary: ['short'],
          content: ['private'],
          visibility,
        },
      ]}
    />,
  );
  expect(screen.queryByText('private') !== null).toBe(shown);
});

// The pairs sit on both sides of the rounding limits at 500 ms and at 59500 ms.
test.each([
  [499, '499ms'],
  [500, '1s'],
  [59_499, '59s'],
  [59_500, '1m 0s'],
])('%i ms read %s', (duration, text) => expect(formatActivityDuration(duration)).toBe(text));
