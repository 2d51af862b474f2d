/*
 * Runs the toast hooks against the real antd holder, to check that closing is reported once per
 * toast and that a queue advances.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { type QueuedNotice, useMessageNotices, useNoticeQueue } from './use-message-notices';

afterEach(cleanup);

let toasts: ReturnType<typeof useMessageNotices>;
function Toasts() {
  toasts = useMessageNotices();
  // The holder has to be rendered, or no toast appears.
  return toasts[1];
}

test('a toast replaces the one with its id, and each reports its closing once', async () => {
  render(<Toasts />);
  const [show, , closeAll] = toasts;
  const onClose = vi.fn();
  // A duration of 0 rules out closing by timer, so each reported closing comes from a replacement,
  // a click or `closeAll`.
  const open = (content: string, id?: string) =>
    act(
      async () =>
        void show('info', { id, content, duration: 0, closable: true, onClose: () => onClose(content) }),
    );
  await open('first', 'a');
  await open('second', 'a');
  await open('third');
  expect(onClose.mock.calls).toEqual([['first']]);
  fireEvent.click(screen.getAllByRole('button', { name: '关闭通知' }).at(-1)!);
  // Only 'second' is still open here; 'third' was reported on the click and must not be reported
  // again.
  await act(async () => closeAll());
  expect(onClose.mock.calls).toEqual([['first'], ['third'], ['second']]);
});

function Queue() {
  const [queue, setQueue] = useState<QueuedNotice[]>([
    { id: '1', type: 'warning', content: 'one' },
    { id: '2', type: 'error', content: 'two' },
  ]);
  // Removing '1' makes '2' the first entry, and the changed id opens the next toast.
  return useNoticeQueue(queue, (id) => setQueue(queue.filter((notice) => notice.id !== id)));
}

test('a queue shows one toast after the other', async () => {
  render(<Queue />);
  await screen.findByText('one');
  expect(screen.queryByText('two')).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: '关闭通知' }));
  await screen.findByText('two');
});
