import { renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useWindowActivityPoll } from './use-window-activity-poll';

const inWindow = { visible: true, focused: true };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() =>
    inWindow.visible ? 'visible' : 'hidden',
  );
  vi.spyOn(document, 'hasFocus').mockImplementation(() => inWindow.focused);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Changes the window state as the browser does: properties first, then the events. */
function set(change: Partial<typeof inWindow>) {
  const before = { ...inWindow };
  Object.assign(inWindow, change);
  if (inWindow.visible !== before.visible) document.dispatchEvent(new Event('visibilitychange'));
  if (inWindow.focused !== before.focused)
    window.dispatchEvent(new Event(inWindow.focused ? 'focus' : 'blur'));
}

function open(active = true) {
  set({ visible: true, focused: true });
  const refresh = vi.fn();
  const { rerender, unmount } = renderHook((isActive) => useWindowActivityPoll(isActive, refresh), {
    initialProps: active,
  });
  const callsIn = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return refresh.mock.calls.splice(0).length;
  };
  return { rerender, unmount, callsIn };
}

test('a page on show is refreshed at once, then every ten seconds', () => {
  const { callsIn, unmount } = open();
  expect([callsIn(0), callsIn(9999), callsIn(1), callsIn(30_000)]).toEqual([1, 0, 1, 3]);
  unmount();
  expect(callsIn(60_000)).toBe(0);
});

test.each([
  ['in the background', { focused: false }, { focused: true }],
  ['minimised', { visible: false, focused: false }, { visible: true, focused: true }],
])('a window %s is left alone, and comes back with exactly one call', (_, away, back) => {
  const { callsIn } = open();
  callsIn(5000);
  set(away);
  expect(callsIn(60_000)).toBe(0);
  set(back);
  expect([callsIn(0), callsIn(9999), callsIn(1)]).toEqual([1, 0, 1]);
});

test('a hidden page is left alone until it is shown again', () => {
  const { callsIn, rerender } = open();
  callsIn(0);
  rerender(false);
  set({ focused: false });
  set({ focused: true });
  expect(callsIn(60_000)).toBe(0);
  rerender(true);
  expect(callsIn(0)).toBe(1);
});
