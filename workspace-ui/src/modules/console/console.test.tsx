/*
 * Tests the whole console through its rendered output: switching modes, following tasks, changing
 * language or scope, and the command history. The conversation view is replaced by a small
 * component, and `openConsole` renders the command mode with one fixed result for every request.
 * Labels are looked up in Chinese unless a test switches the language, which is why the language
 * is reset after each test.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { initUiI18n } from '@workspace-ui/i18n/translate';
import type { TaskRecord, TaskService } from '@workspace-ui/tasks/task-model';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { createPortal } from 'react-dom';
import { afterEach, expect, test, vi } from 'vitest';
import { Console } from './console';
import type { ConsoleProps } from './options/console-props';
import type { ConversationViewProps } from './options/conversation-view-props';

// Vitest moves this call above the imports. That works because `Conversation` is a hoisted
// function declaration and is read only when the loader is called.
vi.mock('./frame/conversation-slot', () => ({ loadConversation: async () => ({ default: Conversation }) }));

/**
 * Exposes whether its surface is active as a data attribute. Its button is rendered into the
 * console's toolbar and reports the bot as disabled.
 */
function Conversation({ toolbarElement, onDisabledChange }: ConversationViewProps) {
  return (
    <>
      <input aria-label="draft" data-active={useSurfaceActive()} />
      {toolbarElement &&
        createPortal(
          <button type="button" onClick={() => onDisabledChange(true)}>
            disable
          </button>,
          toolbarElement,
        )}
    </>
  );
}

const LOADING = { timeout: 20_000 };

/**
 * Resolves once the command input is there. `submit` types a line, presses Enter and waits until
 * the input is not disabled, and `events` lists the names of the analytics events so far.
 */
async function openConsole(props: ConsoleProps = {}, result: unknown = {}) {
  const onEvent = vi.fn();
  const view = renderInProvider(<Console defaultMode="command" {...props} />, {
    fetch: async () => Response.json({ result }),
    analytics: { onEvent },
  });
  const input = await screen.findByPlaceholderText<HTMLTextAreaElement>(/CLI/, {}, LOADING);
  const type = (value: string) => fireEvent.change(input, { target: { value } });
  const submit = async (line: string) => {
    type(line);
    fireEvent.keyDown(input, { key: 'Enter' });
    await waitFor(() => expect(input.disabled).toBe(false));
  };
  return { ...view, input, type, submit, events: () => onEvent.mock.calls.map(([{ name }]) => name) };
}

const click = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));

// The language outlives a test, so without this the switch to English would break later lookups by
// Chinese labels.
afterEach(() => initUiI18n('zh'));

test('a change of mode only hides, and a disabled bot takes its mode away', async () => {
  const { input, type } = await openConsole();
  type('kx ls');
  // The conversation is mounted although the command mode is showing, but its surface is inactive.
  const draft = await screen.findByLabelText('draft');
  expect(draft.dataset.active).toBe('false');
  click('HalvetBot');
  expect(input.closest('[hidden]')).not.toBeNull();

  draft.focus();
  click('终端');
  // Both drafts survive the round trip: the command keeps its text, and the conversation's input
  // is still the same connected element.
  expect([input.value, draft.isConnected, draft.dataset.active]).toEqual(['kx ls', true, 'false']);
  await waitFor(() => expect(document.activeElement).toBe(input));

  click('HalvetBot');
  click('disable');
  // The first null means that the mode buttons are gone, the second that the command pane is no
  // longer inside a hidden element, although the bot's mode was open.
  expect([screen.queryByRole('group', { name: '面板模式' }), input.closest('[hidden]')]).toEqual([
    null,
    null,
  ]);
});

test.each([
  ['completed', '执行成功', 'success'],
  ['failed', '执行失败', 'fail'],
  ['cancelled', '已取消', 'cancel'],
])('a record runs until its task has %s', async (status, label, event) => {
  // Replaced by the promise's own `resolve` when `getTask` is called, so the test has to wait for
  // that call before it finishes the task.
  let finish = (_: TaskRecord) => {};
  const getTask = vi.fn(
    () =>
      new Promise<TaskRecord>((resolve) => {
        finish = resolve;
      }),
  );
  const { submit, events } = await openConsole(
    { taskService: { getTask }, hideCommandTaskNotifications: true },
    { status: 'pending', task_id: 't' },
  );
  await submit('add-resource https://example.com/a.md');
  await waitFor(() => expect(getTask).toHaveBeenCalled());
  screen.getByRole('img', { name: '执行中' });

  finish({ id: 't', status, result: { root_uri: 'halvet://resources/a' } });
  await screen.findByRole('img', { name: label });
  // Only a completed task swaps the submission text for a link to its result. A failed or
  // cancelled one keeps the text and gets no link.
  expect(screen.queryByRole('link', { name: 'halvet://resources/a' }) !== null).toBe(status === 'completed');
  expect(screen.queryByText('Submission status: pending') === null).toBe(status === 'completed');
  // Looks at the last two events only, so earlier ones don't matter. A cancelled task has to end
  // with `quorindale_console_command_accepted` and then `quorindale_console_command_cancel`.
  await waitFor(() =>
    expect(events().slice(-2)).toEqual([
      'quorindale_console_command_accepted',
      `quorindale_console_command_${event}`,
    ]),
  );
});

test("a host's tasks are followed for as long as they are in its list", async () => {
  const signals: AbortSignal[] = [];
  const taskService: TaskService = {
    getTask(_id, signal) {
      signals.push(signal);
      // Never settles, so the task can leave the screen only by leaving the list.
      return new Promise(() => {});
    },
  };
  const { rerender } = await openConsole({ taskService, trackedTasks: [{ id: 't', kind: 'skill' }] });
  await screen.findByText('技能导入中');
  await waitFor(() => expect(signals).toHaveLength(1));
  rerender(<Console defaultMode="command" taskService={taskService} trackedTasks={[]} />);
  await waitFor(() => expect(screen.queryByText('技能导入中')).toBeNull());
  expect(signals[0]?.aborted).toBe(true);
});

test('errors and help follow the language afterwards, and a new scope starts empty', async () => {
  const { submit, rerender } = await openConsole({ scopeKey: 'a' });
  await submit('nonsense');
  await submit('kx help');
  // Nothing is submitted again after this, so the English texts below prove that existing entries
  // are translated when they are rendered.
  act(() => initUiI18n('en'));
  screen.getByText(/^Unknown command/);
  screen.getByText('List a directory');
  rerender(<Console defaultMode="command" scopeKey="b" />);
  expect(screen.queryByRole('article')).toBeNull();
});

test('the history recalls a line without running it, and stores nothing', async () => {
  const { input, submit } = await openConsole();
  await submit('kx health');
  click('命令历史');
  click(/^kx health/);
  // Still one article after the click, so the recalled line was put into the input without being
  // run.
  expect([input.value, screen.getAllByRole('article').length, localStorage.length]).toEqual([
    'kx health',
    1,
    0,
  ]);
  click('新建会话');
  expect([input.value, screen.queryByRole('article'), document.activeElement]).toEqual(['', null, input]);
});
