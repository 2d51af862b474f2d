/*
 * Simulates keys, clicks and pointer moves on a Dropdown, then checks where the focus lands and
 * whether a menu is in the document. Most cases share a fixture with a disabled first item, a
 * nested menu and a button after the menu, inside a surface that can be made inactive.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { afterEach, expect, test, vi } from 'vitest';
import { Dropdown } from './dropdown';
import { DropdownItem } from './dropdown-item';

// Without unmounting, `getByText('more')` would also find the triggers of earlier tests and throw.
afterEach(cleanup);

/**
 * With nothing focused this is the whole body's text, so a lost focus fails the comparisons.
 */
const focused = () => document.activeElement?.textContent;

const onRename = vi.fn();
const menu = (active = true) => (
  <SurfaceActiveScope active={active}>
    <Dropdown trigger={<button type="button">more</button>}>
      <DropdownItem disabled>move</DropdownItem>
      <DropdownItem onClick={() => onRename(focused())}>rename</DropdownItem>
      <Dropdown trigger={<DropdownItem closeOnClick={false}>export</DropdownItem>}>
        <DropdownItem>as text</DropdownItem>
      </Dropdown>
      <DropdownItem>delete</DropdownItem>
    </Dropdown>
    <button type="button">next</button>
  </SurfaceActiveScope>
);

test('the keyboard reaches each item that can be chosen, and leaves the menu', async () => {
  const user = userEvent.setup();
  render(menu());
  await user.tab();
  const visited: unknown[] = [];
  // Enter skips the disabled `move`; the third ArrowDown wraps from `delete` to `rename`, and
  // ArrowUp wraps back. Tab first returns the focus to the trigger, so its default action lands on
  // `next`.
  for (const key of ['Enter', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'Home', 'End', 'Tab']) {
    await user.keyboard(`{${key}}`);
    visited.push(focused());
  }
  expect(visited).toEqual(['rename', 'export', 'delete', 'rename', 'delete', 'rename', 'delete', 'next']);
  expect(screen.queryByRole('menu')).toBeNull();
});

test('Escape closes the innermost menu, and the focus goes back to where it was opened', async () => {
  const user = userEvent.setup();
  const onKeyDown = vi.fn();
  document.addEventListener('keydown', onKeyDown);
  render(menu());
  await user.tab();
  // The first ArrowUp opens the menu at `delete`, the second moves to `export`, and Enter opens
  // the nested menu.
  await user.keyboard('{ArrowUp}{ArrowUp}{Enter}');
  expect(focused()).toBe('as text');
  // Drops earlier keys, such as the first Tab, so that only the two Escapes count.
  onKeyDown.mockClear();
  await user.keyboard('{Escape}');
  expect(focused()).toBe('export');
  await user.keyboard('{Escape}');
  expect(focused()).toBe('more');
  expect(screen.queryByRole('menu')).toBeNull();
  // The key must not reach the menu's ancestors.
  expect(onKeyDown).not.toHaveBeenCalled();
  document.removeEventListener('keydown', onKeyDown);
});

test('the menu has closed before what an item does takes the focus', async () => {
  const user = userEvent.setup();
  render(menu());
  await user.click(screen.getByText('more'));
  await user.click(screen.getByText('rename'));
  // The handler reads the focus as it runs, so `more` means the trigger already had it back.
  expect(onRename).toHaveBeenCalledWith('more');
});

test('a menu in a panel that is hidden is closed, and stays so', async () => {
  const { rerender } = render(menu());
  fireEvent.click(screen.getByText('more'));
  screen.getByRole('menu');
  rerender(menu(false));
  expect(screen.queryByRole('menu')).toBeNull();
  // Hiding also resets the menu's own open state, so reactivating the surface doesn't reopen it.
  rerender(menu());
  expect(screen.queryByRole('menu')).toBeNull();
});

test('a menu that opens under the pointer waits for it to cross over', () => {
  vi.useFakeTimers();
  render(
    <Dropdown triggerMode="hover" trigger={<button type="button">more</button>}>
      <DropdownItem>rename</DropdownItem>
    </Dropdown>,
  );
  const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));
  const mouse = { pointerType: 'mouse' };
  fireEvent.pointerEnter(screen.getByText('more'), mouse);
  fireEvent.pointerLeave(screen.getByText('more'), mouse);
  pass(149);
  // The menu closes 150 ms after the pointer leaves, so at 149 it is still there, and entering it
  // stops the timer. `getByRole` throws if it closed too early.
  fireEvent.pointerEnter(screen.getByRole('menu'), mouse);
  pass(1000);
  fireEvent.pointerLeave(screen.getByRole('menu'), mouse);
  pass(150);
  expect(screen.queryByRole('menu')).toBeNull();
  vi.useRealTimers();
});
