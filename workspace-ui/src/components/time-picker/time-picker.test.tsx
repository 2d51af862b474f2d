/*
 * Drives the time picker by mouse and keyboard in a rendered DOM, and checks `randomDailyTime` at
 * both ends of its range. `Field` keeps the time in state as a form would; the test of two quick
 * choices passes a fixed value instead, to hold the picker in the moment before its parent
 * updates.
 */
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { randomDailyTime } from '../../compile/time-value';
import { TimePicker } from './time-picker';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const field = () => screen.getByRole<HTMLInputElement>('textbox');
/**
 * Searches within one column, since names such as "09" occur in both.
 */
const cell = (column: string, name: string) =>
  within(screen.getByRole('listbox', { name: column })).getByRole('option', { name });

function Field({ initial }: { initial: string }) {
  const [time, setTime] = useState(initial);
  return <TimePicker value={time} onChange={setTime} hourLabel="Hour" minuteLabel="Minute" />;
}

test('invalid text stays in the field, and counts as midnight in the panel', async () => {
  const user = userEvent.setup();
  render(<Field initial="7:5" />);
  await user.click(field());
  expect(cell('Hour', '00').getAttribute('aria-selected')).toBe('true');
  await user.click(cell('Hour', '09'));
  // The choice builds on midnight and not on the typed text, so the minute is 00 and not 05.
  expect(field().value).toBe('09:00');
});

test('two choices before the field has taken the first one are both kept', () => {
  const onChange = vi.fn();
  render(<TimePicker value="01:02" onChange={onChange} hourLabel="Hour" minuteLabel="Minute" />);
  fireEvent.click(field());
  fireEvent.click(cell('Hour', '23'));
  fireEvent.click(cell('Minute', '59'));
  // The second call must contain hour 23, although the prop still says "01:02".
  expect(onChange.mock.calls).toEqual([['23:02'], ['23:59']]);
});

test('the keyboard goes into the panel and back', async () => {
  const user = userEvent.setup();
  render(<Field initial="08:30" />);
  await user.tab();
  await user.keyboard('{ArrowDown}');
  expect(document.activeElement?.textContent).toBe('08');
  // Up moves focus from 08 to 07, Enter presses that cell, and Escape closes the panel and returns
  // focus to the field.
  await user.keyboard('{ArrowUp}{Enter}{Escape}');
  expect([field().value, document.activeElement]).toEqual(['07:30', field()]);
  expect(screen.queryByRole('listbox')).toBeNull();
});

test.each([
  [0, '00:00'],
  [0.9999999, '23:59'],
])('a random time is one of the day, also at its ends', (random, expected) => {
  // `Math.random` can return 0 but never 1, so the upper case uses a number just below 1.
  vi.spyOn(Math, 'random').mockReturnValue(random);
  expect(randomDailyTime()).toBe(expected);
});
