/*
 * Draws the dialog with an hour and a minute column for one time string. The string is parsed into
 * a number for each column, and a choice in either is merged into the latest string and reported
 * through `onChange`. The panel does not close itself: it tells its owner about Escape and about
 * focus moving elsewhere.
 */
import { consumeKey, isUnhandledEscape } from '@ui-base/controls/floating/escape-layers';
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { parseTime, withTimePart } from '../../compile/time-value';
import { TimePickerList } from './time-picker-list';

interface TimePickerPanelProps {
  ref: RefObject<HTMLDivElement | null>;
  id: string;
  label?: string;
  hourLabel: string;
  minuteLabel: string;
  value: string;
  /** True when the panel was opened by keyboard. */
  takesFocus: boolean;
  onChange?(value: string): void;
  onLeave(next: Element): void;
  onEscape(): void;
}

export function TimePickerPanel(props: TimePickerPanelProps) {
  const { ref, value, takesFocus, onChange } = props;
  const [hour, minute] = parseTime(value);

  // Track the latest value, so that a quick second choice builds on the first before the prop updates.
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  }, [value]);
  // From "01:02", choosing hour 23 reports "23:02"; choosing minute 59 then reports "23:59", even
  // if `value` is still "01:02".
  const choose = (part: 'hour' | 'minute') => (chosen: number) => {
    latest.current = withTimePart(latest.current, part, chosen);
    onChange?.(latest.current);
  };

  useEffect(() => {
    if (takesFocus) focusChosenCell(ref.current);
  }, [ref, takesFocus]);

  // Preventing the default of a main button press keeps focus in the text field while cells are
  // clicked.
  return (
    <div
      ref={ref}
      role="dialog"
      id={props.id}
      aria-label={props.label}
      className="kx-time-picker__panel"
      onMouseDown={(event) => event.button === 0 && event.preventDefault()}
      onKeyDown={(event) => {
        if (!isUnhandledEscape(event)) return;
        consumeKey(event);
        props.onEscape();
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        // Without a next element, as when the window loses focus, this does not count as leaving.
        if (relatedTarget && !currentTarget.contains(relatedTarget)) props.onLeave(relatedTarget);
      }}
    >
      <TimePickerList label={props.hourLabel} count={24} value={hour} onChoose={choose('hour')} />
      <TimePickerList label={props.minuteLabel} count={60} value={minute} onChoose={choose('minute')} />
    </div>
  );
}

/**
 * The hour column comes first in the document, so its selected cell is the one that gets focus.
 */
export function focusChosenCell(panel: Element | null): void {
  panel?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus({ preventScroll: true });
}
