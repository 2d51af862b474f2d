/*
 * Drives the popover through its hover, click and feedback sequence, with `rerender` standing for
 * the copy's status changes. Timers are faked, so the hover delay passes at once.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PathCopyPopover } from './path-copy-popover';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Unmounts while the fake timers are still in place, so that cleanup clears timers in the same
  // clock that set them.
  cleanup();
  vi.useRealTimers();
});

/**
 * Searches the whole document, wherever the bubble is rendered, and gives undefined when none is
 * open.
 */
const bubble = () => document.querySelector('.kx-path-copy-popover')?.textContent;
const rest = () => {
  fireEvent.mouseEnter(screen.getByRole('button'));
  act(() => vi.advanceTimersByTime(300));
};
const button = (feedback?: string) => (
  <PathCopyPopover label="Copy path" feedback={feedback}>
    <button type="button" />
  </PathCopyPopover>
);

test('after the confirmation the hint waits until the user comes back to the button', () => {
  const { rerender } = render(button());
  rest();
  expect(bubble()).toBe('Copy path');
  fireEvent.click(screen.getByRole('button'));
  rerender(button('Copied'));
  expect(bubble()).toBe('Copied');
  expect(screen.getByRole('status').textContent).toBe('Copied');
  rerender(button());
  expect(bubble()).toBeUndefined();
  fireEvent.mouseLeave(screen.getByRole('button'));
  rest();
  expect(bubble()).toBe('Copy path');
});

// The click comes while feedback is showing, so it is remembered as a pending copy. When the first
// result ends, the bubble falls back to the label instead of closing. The second result clears
// that memory, and its end closes the bubble.
test('a second copy during the confirmation keeps the bubble open for its own result', () => {
  const { rerender } = render(button('Copied'));
  fireEvent.click(screen.getByRole('button'));
  rerender(button());
  expect(bubble()).toBe('Copy path');
  rerender(button('Copied'));
  rerender(button());
  expect(bubble()).toBeUndefined();
});

// The listener on `window` stands for an outer layer. It must not see the first Escape, which the
// hint consumes, but must see the second.
test('Escape closes the hint first, and only then the dialog around it', () => {
  const onEscape = vi.fn();
  window.addEventListener('keydown', onEscape);
  render(<div className="ant-modal">{button()}</div>);
  rest();
  fireEvent.keyDown(screen.getByRole('button'), { key: 'Escape' });
  expect([bubble(), onEscape.mock.calls.length]).toEqual([undefined, 0]);
  fireEvent.keyDown(screen.getByRole('button'), { key: 'Escape' });
  expect(onEscape).toHaveBeenCalledOnce();
  window.removeEventListener('keydown', onEscape);
});
