/*
 * Tests hover and focus on fake timers, so that each delay can be stepped to its exact edge: 300
 * ms to open and 120 ms to close.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Tooltip } from './tooltip';

beforeEach(() => vi.useFakeTimers());
// Unmounts while the fake timers are installed, so that the clock that created a timeout also
// clears it.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));
const isShown = () => screen.queryByRole('tooltip') !== null;

test('a hint opens under the resting pointer, and stays while the pointer is on it', () => {
  render(
    <Tooltip content="Reads all sessions again">
      <button type="button">Rescan</button>
    </Tooltip>,
  );
  const button = screen.getByText('Rescan');
  fireEvent.mouseEnter(button);
  // One millisecond short of the default delay, so leaving must still cancel the opening.
  pass(299);
  fireEvent.mouseLeave(button);
  pass(1000);
  expect(isShown()).toBe(false);

  fireEvent.mouseEnter(button);
  pass(300);
  expect(button.getAttribute('aria-describedby')).toBe(screen.getByRole('tooltip').id);
  fireEvent.mouseLeave(button);
  // The close is still pending at 119 ms, and entering the tooltip stops it.
  pass(119);
  fireEvent.mouseEnter(screen.getByRole('tooltip'));
  pass(1000);
  expect(isShown()).toBe(true);
  fireEvent.mouseLeave(screen.getByRole('tooltip'));
  pass(120);
  expect(isShown()).toBe(false);
});

test('a hint that only repeats the name of its button is not read out twice', () => {
  render(
    <Tooltip content="Copy">
      <button type="button" aria-label="Copy" />
    </Tooltip>,
  );
  fireEvent.focus(screen.getByRole('button'));
  pass(300);
  expect(isShown()).toBe(true);
  expect(screen.getByRole('button').hasAttribute('aria-describedby')).toBe(false);
  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(isShown()).toBe(false);
});
