/*
 * Shows one month as a grid of day buttons and reports the pressed day as a YYYY-MM-DD text. The
 * displayed month is the component's own state, and the grid, the enabled days and the tab stop
 * are derived from it on each render. Dates are compared as texts, so the value has to come in the
 * form that formatDate gives. The host decides which days are disabled.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import { classNames } from '@ui-base/text/class-names';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { calendarGrid, firstOfMonth, formatDate, parseDate } from './calendar-date';
import { ChevronIcon, DoubleChevronIcon } from './date-picker-icons';

interface CalendarProps {
  id: string;
  value: string;
  locale: UiLocale;
  labels: Record<'calendar' | 'prevYear' | 'prevMonth' | 'nextMonth' | 'nextYear', string>;
  /** Moves the focus to a day when the calendar appears. */
  takesFocus: boolean;
  isDisabled(date: string): boolean;
  onPick(date: string): void;
}

/**
 * Offsets within a grid of seven columns, so up and down move by a week.
 */
const DAY_STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** A month of days. One day is in the tab order, and the arrow keys move from it. */
export function Calendar({ id, value, locale, labels, takesFocus, isDisabled, onPick }: CalendarProps) {
  // The value is read once, on mount; the date picker remounts the calendar with a key when the
  // value changes. A value that is no date starts at the current month.
  const [month, setMonth] = useState(() => firstOfMonth(parseDate(value) ?? new Date()));
  const grid = useRef<HTMLDivElement>(null);
  const days = calendarGrid(month);
  const today = formatDate(new Date());
  const enabled = days.map(formatDate).filter((date) => !isDisabled(date));
  // The selected day comes first, then today, then the first enabled day. With every day disabled
  // there is no tab stop, and the effect below finds nothing to focus.
  const tabStop = [value, today].find((date) => enabled.includes(date)) ?? enabled[0];

  useEffect(() => {
    if (!takesFocus) return;
    const frame = requestAnimationFrame(() =>
      grid.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus(),
    );
    return () => cancelAnimationFrame(frame);
  }, [takesFocus]);

  const moveFocus = (event: KeyboardEvent, index: number) => {
    const step = DAY_STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    // A step past either end finds no button, so the focus stays: up from index 3 asks for -4. It
    // also stays when the target is disabled, as such a button can't take the focus.
    grid.current?.querySelectorAll('button')[index + step]?.focus();
  };
  // The step counts from the displayed month, and the Date constructor carries over the year: -1
  // from January 2024 gives December 2023.
  const navigation = (months: number, label: string) => {
    const Icon = Math.abs(months) === 1 ? ChevronIcon : DoubleChevronIcon;
    return (
      <button
        type="button"
        className="kx-date-picker__nav"
        aria-label={label}
        data-forward={months > 0 || undefined}
        onClick={() => setMonth(firstOfMonth(month, months))}
      >
        <Icon aria-hidden="true" />
      </button>
    );
  };

  return (
    // Pressing the mouse keeps the focus in the field, whose blur would commit the typed text first.
    <div
      id={id}
      className="kx-date-picker__popup"
      role="dialog"
      aria-label={labels.calendar}
      onMouseDown={(event) => event.preventDefault()}
    >
      <div className="kx-date-picker__header">
        {navigation(-12, labels.prevYear)}
        {navigation(-1, labels.prevMonth)}
        <span className="kx-date-picker__title" aria-live="polite">
          {month.toLocaleDateString(locale, { year: 'numeric', month: 'long' })}
        </span>
        {navigation(1, labels.nextMonth)}
        {navigation(12, labels.nextYear)}
      </div>
      <div className="kx-date-picker__weekdays" aria-hidden="true">
        {days.slice(0, 7).map((day) => (
          <span key={day.getDay()}>{day.toLocaleDateString(locale, { weekday: 'short' })}</span>
        ))}
      </div>
      <div ref={grid} className="kx-date-picker__grid">
        {days.map((day, index) => {
          const date = formatDate(day);
          return (
            <button
              key={date}
              type="button"
              className={classNames(
                'kx-date-picker__cell',
                day.getMonth() !== month.getMonth() && 'kx-date-picker__cell--outside',
                date === today && 'kx-date-picker__cell--today',
                date === value && 'kx-date-picker__cell--selected',
              )}
              aria-label={date}
              aria-pressed={date === value}
              disabled={isDisabled(date)}
              tabIndex={date === tabStop ? 0 : -1}
              onClick={() => onPick(date)}
              onKeyDown={(event) => moveFocus(event, index)}
            >
              {day.getDate()}
            </button>
          );
        })}
      </div>
    </div>
  );
}
