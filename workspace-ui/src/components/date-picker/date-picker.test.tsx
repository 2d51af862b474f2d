/*
 * Checks which typed texts the picker reports, and the range of days in the calendar's grid.
 */
import { fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { calendarGrid, formatDate } from './calendar-date';
import { DatePicker } from './date-picker';

test.each([
  [' 2024-03-12 ', [['2024-03-12']]],
  ['2024-3-12', []],
  ['2024-04-31', []],
  ['2024-03-01', []],
])('typing %j with 10 March as the earliest day', (typed, reported) => {
  const onChange = vi.fn();
  renderInProvider(<DatePicker value="2024-03-20" minDate="2024-03-10" onChange={onChange} />);
  const input = screen.getByRole<HTMLInputElement>('textbox');
  fireEvent.change(input, { target: { value: typed } });
  fireEvent.blur(input);
  expect(onChange.mock.calls).toEqual(reported);
  // The value prop stays as it was, so the field shows it again even after a reported date.
  expect(input.value).toBe('2024-03-20');
});

test('the grid holds six weeks from a Monday', () => {
  // 1 March 2024 is a Friday, so the grid starts four days earlier and ends 41 days after that.
  const days = calendarGrid(new Date(2024, 2, 15)).map(formatDate);
  expect([days[0], days.at(-1)]).toEqual(['2024-02-26', '2024-04-07']);
});
