/*
 * Renders `TaskNotices` inside a real `ConsoleProvider` and plays the part of the host: the tests
 * report tasks through the tracking API that the component hands out, then read titles and buttons
 * from the DOM. Time is faked, so a notice with a limited duration cannot expire in the middle of
 * a test.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { initUiI18n } from '@workspace-ui/i18n/translate';
import { ConsoleProvider } from '@workspace-ui/tasks/console-context';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TaskNotices, type TaskNoticesProps } from './task-notices';
import type { HostTaskTracking } from './use-host-upload-tracking';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Unmounting comes first, so that pending notice timers are cleared on the fake clock that
  // created them.
  cleanup();
  vi.useRealTimers();
  // Undoes the switch to English in the first test; the later ones look for Chinese labels.
  initUiI18n();
});

/** Notices of a console whose host reports the tasks. */
function start(props: TaskNoticesProps = {}): HostTaskTracking {
  let tracking: HostTaskTracking | undefined;
  render(
    <ConsoleProvider>
      <TaskNotices {...props} onTaskTrackingChange={(given) => (tracking = given)} />
    </ConsoleProvider>,
  );
  // `render` flushes effects before it returns, so the callback has already delivered the API
  // here.
  return tracking!;
}
const titles = () =>
  [...document.querySelectorAll('.kx-notification__title')].map((title) => title.textContent);

test('a task is shown from its start to its end, in the language of the interface, until it is closed', () => {
  const host = start();
  let key = '';
  act(() => {
    key = host.track({ id: '1', kind: 'resource', status: 'running' });
  });
  expect(titles()).toEqual(['数据导入中']);
  act(() => initUiI18n('en'));
  expect(titles()).toEqual(['Importing data']);
  act(() => host.update(key, { status: 'completed' }));
  expect(titles()).toEqual(['Data import completed']);
  fireEvent.click(screen.getByRole('button', { name: 'Close notification' }));
  // Closing hides the key of the notice, so a later change of the same task must not bring it
  // back.
  act(() => host.update(key, { status: 'failed' }));
  expect(titles()).toEqual([]);
});

test.each([
  ['with', { onAction: vi.fn() }, ['重试']],
  ['without', {}, []],
])('a failed task can be retried only %s a host that handles it', (_, notices, buttons) => {
  const host = start({ notices });
  act(() => host.track({ id: '1', kind: 'resource', status: 'failed' }));
  expect(
    [...document.querySelectorAll('.kx-notification .kx-button')].map((button) => button.textContent),
  ).toEqual(buttons);
});

test('a result opens in the host, and its notice has done its work', () => {
  const onOpenMemoryUri = vi.fn();
  // Only the title is replaced; the button for the result still comes from the default content.
  const host = start({ onOpenMemoryUri, notices: { content: () => ({ title: 'Uploaded' }) } });
  act(() => host.track({ id: '1', status: 'completed', uri: 'halvet://a/b' }));
  expect(titles()).toEqual(['Uploaded']);
  fireEvent.click(screen.getByRole('button', { name: '查看结果' }));
  expect(onOpenMemoryUri).toHaveBeenCalledExactlyOnceWith('halvet://a/b');
  expect(titles()).toEqual([]);
});
