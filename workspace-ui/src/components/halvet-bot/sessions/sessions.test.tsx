/*
 * Exercises the session header from the outside, by clicking and reading the Chinese texts.
 * `openHistory` renders it with one session and opens the list, and its `update` renders again
 * with changed fields. Between them the tests cover paging, selection, the error state and both
 * dialogs.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { SessionActionsHeader } from './session-actions-header';
import type { SessionHeaderModel } from './session-header-model';

const listed = (...ids: string[]) => ids.map((id) => ({ id, title: `Title ${id}` }));

function openHistory(fields: Partial<SessionHeaderModel>) {
  const sessions = { scopeKey: 'one', items: listed('a'), onSelect: vi.fn(), onNew: vi.fn(), ...fields };
  const { rerender } = render(<SessionActionsHeader sessions={sessions} />, { wrapper: providerWrapper() });
  fireEvent.click(screen.getByLabelText('历史会话'));
  // Each change is laid over the first fields, not over earlier changes. The async `act` also lets
  // pending promises and effects finish.
  const update = (change: Partial<SessionHeaderModel>) =>
    act(async () => rerender(<SessionActionsHeader sessions={{ ...sessions, ...change }} />));
  return { sessions, update };
}

/**
 * Finds the menu by its label, so the session must be titled 'Title a'.
 */
function chooseAction(name: string) {
  fireEvent.click(screen.getByLabelText('会话操作 · Title a'));
  fireEvent.click(screen.getByText(name));
}

test('pages load until one brings nothing new', async () => {
  const onLoadMore = vi.fn(async () => {});
  // The current session 'z' is never listed, so finding it can't be what ends the search.
  const { update } = openHistory({ currentId: 'z', hasMore: true, onLoadMore });
  await update({});
  expect(onLoadMore).toHaveBeenCalledTimes(1);
  // 'b' is new, which allows a second request. The same two ids in the next update are already
  // seen, so no third one follows.
  await update({ items: listed('a', 'b') });
  await update({ items: listed('a', 'b') });
  expect(onLoadMore).toHaveBeenCalledTimes(2);
});

test('choosing a session closes the history and aborts the page being loaded', async () => {
  // A promise that never settles keeps the page loading until the choice is made.
  const onLoadMoreWithSignal = vi.fn((_: AbortSignal) => new Promise(() => {}));
  const { sessions, update } = openHistory({ currentId: 'z', hasMore: true, onLoadMoreWithSignal });
  // The request starts after a microtask. Without this wait the mock might not have been called
  // before the click.
  await update({});
  fireEvent.click(screen.getByText('Title a'));
  expect(sessions.onSelect).toHaveBeenCalledWith('a');
  expect(onLoadMoreWithSignal.mock.calls[0]?.[0].aborted).toBe(true);
});

test('a failed list is not called empty', () => {
  openHistory({ items: [], error: 'Offline' });
  screen.getByText('历史会话加载失败');
  expect(screen.queryByText('暂无历史会话')).toBeNull();
});

test('a name is required and trimmed, and a refusal keeps the dialog open', async () => {
  // Only the first call refuses. Later ones return undefined, which counts as success, so the last
  // save closes the dialog.
  const onRename = vi.fn().mockResolvedValueOnce(false);
  openHistory({ onRename });
  chooseAction('重命名');
  const input = await screen.findByRole('textbox');
  const save = (value: string) => {
    fireEvent.change(input, { target: { value } });
    fireEvent.submit(input);
  };
  // Blank input never reaches the handler, which is why the calls checked below hold just the
  // trimmed name.
  save('  ');
  await screen.findByText('请输入会话名称');
  save(' New ');
  await screen.findByText('重命名会话失败。');
  expect(onRename.mock.calls).toEqual([['a', 'New']]);
  save('New');
  await vi.waitFor(() => expect(screen.queryByRole('textbox')).toBeNull());
});

test('a deletion that waits for consent is dropped with its scope', async () => {
  const onRemove = vi.fn();
  const { update } = openHistory({ onRemove });
  chooseAction('删除');
  await screen.findByText('删除后无法恢复该会话。');
  // The new key alone is enough: the handler stays the same, yet the open question disappears.
  await update({ scopeKey: 'two' });
  expect(screen.queryByText('删除后无法恢复该会话。')).toBeNull();
  expect(onRemove).not.toHaveBeenCalled();
});

test("the question before a deletion says whose session it is, if an agent's", async () => {
  // The owner follows from the id 'cc-1', not from the title.
  openHistory({ onRemove: vi.fn(), items: [{ id: 'cc-1', title: 'Title a' }] });
  chooseAction('删除');
  await screen.findByText(/这是 Claude Code 的会话/);
});
