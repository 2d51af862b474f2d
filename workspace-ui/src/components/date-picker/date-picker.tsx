/*
 * Combines a text field with a calendar popup, both editing the one value that the host holds.
 * Typed text is a draft that goes to commitText on Enter or on leaving the field; calendar picks
 * and the clear button go to commitAndReturn. Both ways lead to commit, which drops the draft,
 * reports a changed value and closes the popup. A rejected draft is dropped, and the field shows
 * the host's value again.
 */
import './date-picker.css';
import { Popover } from '@ui-base/controls/floating/popover';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type KeyboardEvent, type MouseEvent, useId, useRef, useState } from 'react';
import { Calendar } from './calendar';
import { parseDate } from './calendar-date';
import { CalendarIcon } from './date-picker-icons';

export interface DatePickerProps {
  /** "YYYY-MM-DD", or empty. So are the bounds. */
  value: string;
  onChange(value: string): void;
  minDate?: string;
  maxDate?: string;
  placeholder?: string;
  disabled?: boolean;
  locale?: UiLocale;
  prevLabel?: string;
  nextLabel?: string;
  clearLabel?: string;
  calendarLabel?: string;
  'aria-label'?: string;
}

const LABELS = {
  'zh-CN': {
    calendar: '展开日历',
    prevMonth: '上一月',
    nextMonth: '下一月',
    prevYear: '上一年',
    nextYear: '下一年',
    clear: '清空',
  },
  'en-US': {
    calendar: 'Open calendar',
    prevMonth: 'Previous month',
    nextMonth: 'Next month',
    prevYear: 'Previous year',
    nextYear: 'Next year',
    clear: 'Clear',
  },
};

/** A date, typed or picked from a calendar. A typed text that is no allowed date is never reported. */
export function DatePicker(props: DatePickerProps) {
  const { value, onChange, minDate = '', maxDate = '', disabled } = props;
  const locale = useUiLocale(props.locale);
  const builtIn = LABELS[locale];
  const { prevLabel = builtIn.prevMonth, nextLabel = builtIn.nextMonth } = props;
  const { clearLabel = builtIn.clear, calendarLabel = builtIn.calendar } = props;
  const calendarId = useId();
  const input = useRef<HTMLInputElement>(null);
  // Both open states show the calendar; focused also moves the focus into its grid, while open
  // leaves it in the field for typing.
  const [popup, setPopup] = useState<'closed' | 'open' | 'focused'>('closed');
  const [typed, setTyped] = useState<{ over: string; text: string }>();
  // A draft counts only while the value it was typed over is still the current one, so a new value
  // from the host replaces it.
  const text = typed?.over === value ? typed.text : value;
  const isOpen = popup !== 'closed';

  // The bounds are inclusive and compared as texts, which works because both sides are
  // zero-padded. An empty or malformed bound sets no limit.
  const isDisabled = (date: string) =>
    (parseDate(minDate) !== undefined && date < minDate.trim()) ||
    (parseDate(maxDate) !== undefined && date > maxDate.trim());
  const commit = (date: string) => {
    setTyped(undefined);
    if (date !== value) onChange(date);
    setPopup('closed');
  };
  const commitText = () => {
    // Emptied text is no date and so restores the value; an empty value is reported through the
    // clear button alone.
    if (parseDate(text) && !isDisabled(text.trim())) commit(text.trim());
    else setTyped(undefined);
  };
  const commitAndReturn = (date: string) => {
    // The order matters: focusing the field opens the popup through onFocus, and the close in
    // commit has to come after that.
    input.current?.focus();
    commit(date);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Tab') setPopup('closed');
    // An Enter that confirms an input method's composition must not commit the unfinished text.
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'ArrowDown')) return;
    event.preventDefault();
    if (event.key === 'Enter') commitText();
    else setPopup('focused');
  };
  const buttonHandlers = (onPress: () => void) => ({
    // Without this, the press would blur the field and commit the draft before the click is
    // handled.
    onMouseDown: (event: MouseEvent) => event.preventDefault(),
    onClick: (event: MouseEvent) => {
      // Keeps the click from the popover's trigger, which wraps the field and its buttons.
      event.stopPropagation();
      onPress();
    },
  });

  return (
    <Popover
      trigger="click"
      clickToClose={false}
      role="presentation"
      placement="top"
      alignment="start"
      className="kx-date-picker__overlay"
      portalWithinModal
      disabled={disabled}
      open={isOpen}
      onOpenChange={(open) => setPopup(open ? 'open' : 'closed')}
      content={
        <Calendar
          key={value}
          id={calendarId}
          value={value}
          locale={locale}
          labels={{ ...builtIn, prevMonth: prevLabel, nextMonth: nextLabel, calendar: calendarLabel }}
          takesFocus={popup === 'focused'}
          isDisabled={isDisabled}
          onPick={commitAndReturn}
        />
      }
    >
      <div className="kx-date-picker kx-date-picker__field">
        <input
          ref={input}
          className="kx-date-picker__input"
          value={text}
          placeholder={props.placeholder}
          disabled={disabled}
          aria-label={props['aria-label']}
          aria-controls={isOpen ? calendarId : undefined}
          onChange={(event) => setTyped({ over: value, text: event.target.value })}
          onFocus={() => setPopup('open')}
          onBlur={() => typed && commitText()}
          onKeyDown={onKeyDown}
        />
        {value && (
          <button
            type="button"
            className="kx-date-picker__clear"
            aria-label={clearLabel}
            disabled={disabled}
            {...buttonHandlers(() => commitAndReturn(''))}
          >
            <RemoveIcon width={12} height={12} aria-hidden="true" />
          </button>
        )}
        <button
          type="button"
          className="kx-date-picker__calendar"
          aria-label={calendarLabel}
          aria-expanded={isOpen}
          disabled={disabled}
          {...buttonHandlers(() => setPopup(isOpen ? 'closed' : 'focused'))}
        >
          <CalendarIcon aria-hidden="true" />
        </button>
      </div>
    </Popover>
  );
}
