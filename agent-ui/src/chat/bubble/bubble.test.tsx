/*
 * Exercises the bubble and its tools through the DOM: the life of an edit draft, a failed copy,
 * and the menu. Elements are mostly found by their default labels, so changing a default text
 * means changing these tests too.
 */
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { Bubble } from './bubble';

// Unmounts what a test rendered, so that the next test's queries do not find it.
afterEach(cleanup);

test('editing starts at the end of the content, survives a new content, and starts anew the next time', async () => {
  const onEditConfirm = vi.fn();
  const { rerender } = render(<Bubble content="ab" editable onEditConfirm={onEditConfirm} />);
  // No click is needed first, as the editor focuses itself. With the caret at the end, `ab`
  // becomes `abc`.
  await userEvent.keyboard('c');
  rerender(<Bubble content="other" editable onEditConfirm={onEditConfirm} />);
  await userEvent.click(screen.getByText('发送'));
  expect(onEditConfirm).toHaveBeenCalledWith('abc');
  // Leaving edit mode unmounts the editor, so the next one reads the current content.
  rerender(<Bubble content="other" />);
  rerender(<Bubble content="other" editable />);
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('other');
});

test('a refused copy is shown and reported as a failure', async () => {
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('denied'));
  const onCopy = vi.fn();
  render(<Bubble.Tools copyText="a" onCopy={onCopy} />);
  await userEvent.click(screen.getByLabelText('复制回复'));
  await screen.findByRole('button', { name: '复制失败，请重试' });
  expect(onCopy).toHaveBeenCalledWith(false);
});

test('the menu reports a choice, and closes for good when the tools are disabled', async () => {
  const onMoreSelect = vi.fn();
  const { rerender } = render(<Bubble.Tools onMoreSelect={onMoreSelect} />);
  const open = () => userEvent.click(screen.getByLabelText('更多操作'));
  await open();
  await userEvent.click(screen.getByText('钩子统计信息'));
  expect(onMoreSelect).toHaveBeenCalledWith('hooks');
  await open();
  // Disabled while open, then enabled again: the menu must not come back.
  rerender(<Bubble.Tools onMoreSelect={onMoreSelect} disabled />);
  rerender(<Bubble.Tools onMoreSelect={onMoreSelect} />);
  expect(screen.queryByText('钩子统计信息')).toBeNull();
});
