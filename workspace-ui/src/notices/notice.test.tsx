/*
 * Tests notices through the public stacks with fake timers: the countdown, where the focus goes on
 * closing, and the folding. The page component holds the list in state, so closing a notice really
 * removes it from the props.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NotificationStack, StackedNotifications } from './notification-stack';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * Timers set state, so `act` is needed to have React apply the updates before the next check.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));
const notice = (id: string, more: Partial<NoticeData> = {}): NoticeData => ({
  id,
  type: 'info',
  content: id,
  ...more,
});

function Page({ initial }: { initial: NoticeData[] }) {
  const [notices, setNotices] = useState(initial);
  return (
    <>
      <button type="button">page</button>
      <NotificationStack
        notices={notices}
        onRemove={(id) => setNotices((list) => list.filter((other) => other.id !== id))}
      />
    </>
  );
}

test('a notice restarts its countdown after each hover or focus', () => {
  const onClose = vi.fn();
  render(<Page initial={[notice('a', { onClose, btn: <button type="button">Retry</button> })]} />);
  const card = screen.getByText('a').closest('.kx-notification')!;
  // Hovering after 2000 ms drops that progress. Leaving starts a full 3000 ms, of which 2900 pass
  // before the focus drops them too.
  pass(2000);
  fireEvent.mouseEnter(card);
  pass(5000);
  fireEvent.mouseLeave(card);
  pass(2900);
  act(() => screen.getByText('Retry').focus());
  pass(5000);
  act(() => screen.getByText('page').focus());
  // Leaving the focus starts 3000 ms anew, so at 2999 nothing has happened yet.
  pass(2999);
  expect(onClose).not.toHaveBeenCalled();
  pass(1);
  // The countdown ended in the step before; `onClose` waits for the 200 ms exit as well.
  pass(200);
  expect(onClose).toHaveBeenCalledOnce();
  expect(screen.queryByText('a')).toBeNull();
});

/**
 * Mounts the notices only after the click, since each one remembers the element that had the focus
 * when it first rendered. A duration of 0 turns the countdown off.
 */
function ImportPage() {
  const [isDone, setDone] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setDone(true)}>
        import
      </button>
      {isDone && <Page initial={[notice('a', { duration: 0 }), notice('b', { duration: 0 })]} />}
    </>
  );
}

test('closing by keyboard leads to the next notice, and from the last one back to the page', () => {
  render(<ImportPage />);
  // `fireEvent.click` doesn't move the focus, so the button is focused explicitly.
  act(() => screen.getByText('import').focus());
  fireEvent.click(screen.getByText('import'));
  const [first, second] = screen.getAllByRole('button', { name: '关闭通知' });
  act(() => first!.focus());
  fireEvent.click(first!);
  expect(document.activeElement).toBe(second);
  // No time has passed, so the first notice is still fading out. It is inert and therefore
  // skipped, which leaves the import button.
  fireEvent.click(second!);
  expect(document.activeElement?.textContent).toBe('import');
});

test('of five notices three layers show, and all of them once the stack is open', () => {
  render(
    <StackedNotifications
      notices={['a', 'b', 'c', 'd', 'e'].map((id) => notice(id, { duration: 0 }))}
      onRemove={() => {}}
      moreLabel={(count) => `${count} more`}
      collapseLabel="Collapse"
      closeLabel="Close"
    />,
  );
  const layers = () =>
    [...document.querySelectorAll('.kx-folded-notices__layer')].map(
      (layer) => layer.textContent + (layer.hasAttribute('inert') ? ' (behind)' : ''),
    );
  expect(layers()).toEqual(['e', 'd (behind)', 'c (behind)']);
  const toggle = screen.getByRole('button', { name: '4 more' });
  fireEvent.click(toggle);
  expect(layers()).toEqual(['e', 'd', 'c', 'b', 'a']);
  pass(220);
  expect(toggle.textContent).toBe('Collapse');
  fireEvent.click(toggle);
  // One millisecond before the end of closing all five layers are still there; the next one cuts
  // them to three.
  pass(219);
  expect(layers()).toHaveLength(5);
  pass(1);
  expect(layers()).toHaveLength(3);
});
