/*
 * Joins a text field and a popover with two columns into one control for a single time string. The
 * parent owns that string: typed text and chosen cells both go out through `onChange` and come
 * back as `value`. Local state covers only whether the panel is open and whether it should take
 * focus. Focus may pass between field and panel, but moving it to any other element closes the
 * panel.
 */
import './time-picker.css';
import { consumeKey, isUnhandledEscape } from '@ui-base/controls/floating/escape-layers';
import { Popover } from '@ui-base/controls/floating/popover';
import { TextInput, type TextInputProps } from '@workspace-ui/components/fields/text-input';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { ClockIcon } from './clock-icon';
import { focusChosenCell, TimePickerPanel } from './time-picker-panel';

export interface TimePickerProps extends Omit<TextInputProps, 'value' | 'onChange' | 'suffix'> {
  /** "HH:mm", or whatever has been typed so far. */
  value?: string;
  /**
   * Also called with unfinished text while the user types, so the receiver has to check the
   * format.
   */
  onChange?(value: string): void;
  hourLabel: string;
  minuteLabel: string;
}

/** A time of the day, typed or chosen from two columns. */
export function TimePicker({
  value = '',
  onChange,
  hourLabel,
  minuteLabel,
  disabled,
  onBlur,
  onKeyDown,
  placeholder = 'HH:mm',
  ...input
}: TimePickerProps) {
  const panelId = useId();
  const field = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [takesFocus, setTakesFocus] = useState(false);

  // Clears `takesFocus` each time, so a panel opened by click after one opened by keyboard leaves
  // focus in the field.
  const change = (next: boolean) => {
    setOpen(next);
    setTakesFocus(false);
  };
  const focusInput = () => field.current?.querySelector('input')?.focus();

  const onInputKey = (event: KeyboardEvent<HTMLInputElement>) => {
    onKeyDown?.(event);
    // The caller's handler runs first and can cancel the picker's own keys with `preventDefault`.
    // Keys pressed during input method composition belong to the text being composed.
    if (event.defaultPrevented || event.nativeEvent.isComposing) return;
    // The default is not prevented, so Tab still moves focus onward.
    if (event.key === 'Tab') change(false);
    else if (isOpen && (isUnhandledEscape(event) || event.key === 'Enter')) {
      consumeKey(event);
      change(false);
    } else if (event.key === 'ArrowDown') {
      event.preventDefault();
      setOpen(true);
      setTakesFocus(true);
      // If the panel is already open with `takesFocus` set, its effect does not run again, so
      // focus is moved here. Before the panel exists this does nothing, and the effect does it
      // after mounting.
      focusChosenCell(panel.current);
    }
  };

  return (
    <Popover
      trigger="click"
      clickToClose={false}
      portalWithinModal
      role="presentation"
      placement="bottom"
      alignment="start"
      className="kx-time-picker__popup"
      disabled={disabled}
      open={isOpen}
      onOpenChange={change}
      content={
        <TimePickerPanel
          ref={panel}
          id={panelId}
          label={input['aria-label']}
          hourLabel={hourLabel}
          minuteLabel={minuteLabel}
          value={value}
          takesFocus={takesFocus}
          onChange={onChange}
          onLeave={(next) => !field.current?.contains(next) && change(false)}
          onEscape={() => {
            // Focus moves back first, while the focused cell still exists. The field counts as
            // inside the picker, so this move does not itself close the panel.
            focusInput();
            change(false);
          }}
        />
      }
    >
      <div ref={field} className="kx-time-picker">
        <TextInput
          {...input}
          value={value}
          placeholder={placeholder}
          disabled={disabled}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          aria-controls={isOpen ? panelId : undefined}
          suffix={<ClockIcon className="kx-time-picker__clock" />}
          onChange={(event) => {
            // Typing opens the panel again after Escape or Enter has closed it.
            setOpen(true);
            onChange?.(event.target.value);
          }}
          onBlur={(event) => {
            const next = event.relatedTarget;
            // `next` is null when focus goes to no element, as when the window loses it, and the
            // panel then stays open.
            if (next && !panel.current?.contains(next)) change(false);
            onBlur?.(event);
          }}
          onKeyDown={onInputKey}
        />
      </div>
    </Popover>
  );
}

/** Remounted when it is disabled or enabled, which closes an open panel. */
export function TimePickerField(props: TimePickerProps) {
  // `?? false` gives undefined and false the same key, so a change between those two does not
  // remount the picker.
  return <TimePicker key={String(props.disabled ?? false)} {...props} />;
}
