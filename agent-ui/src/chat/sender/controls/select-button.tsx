/*
 * Shows a button whose panel offers options, one of which can be current. Clicking a row sends its
 * value through the controllable state, and the option found for that value marks the row and
 * feeds the button's label. Whether the button looks active is a separate matter, decided by
 * `isActive` and not by the choice.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { HoverPanel } from '@agent-ui/chat/hover-panel';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { classNames } from '@ui-base/text/class-names';
import type { ReactNode } from 'react';
import { CheckIcon, ChevronDownIcon, SlidersIcon } from '../sender-icons';
import { ToggleButton } from './toggle-button';

interface SelectButtonOption<T> {
  value: T;
  label: ReactNode;
  description?: ReactNode;
}

export interface SelectButtonProps<T> {
  options: SelectButtonOption<T>[];
  value?: T;
  defaultValue?: T;
  onChange?(value: T): void;
  isActive?: boolean;
  buttonIcon?: ReactNode;
  /**
   * A function gets undefined while no option matches the current value, so it has to cope with
   * that.
   */
  buttonLabel?: ReactNode | ((chosen: SelectButtonOption<T> | undefined) => ReactNode);
}

export function SelectButton<T extends string | number>(props: SelectButtonProps<T>) {
  const { options, value, defaultValue, onChange, isActive = false, buttonIcon, buttonLabel } = props;
  const block = useBlockClass('sender-select-button');
  const [current, choose] = useControllableValue({
    isControlled: 'value' in props,
    value,
    defaultValue,
    onChange,
  });
  // Rows are compared with this object, not by value, so a repeated value marks just the first of
  // its options.
  const chosen = options.find((option) => option.value === current);

  const rows = options.map((option) => (
    <button
      key={option.value}
      type="button"
      aria-pressed={option === chosen}
      className={classNames(`${block}--option`, option === chosen && `${block}--selected`)}
      onClick={() => choose(option.value)}
    >
      <span>
        {option.label}
        <small>{option.description}</small>
      </span>
      {option === chosen && <CheckIcon />}
    </button>
  ));

  // `active` is passed on each render, which makes the toggle controlled: a click on it doesn't
  // change its pressed look.
  return (
    <HoverPanel placement="bottom" className={`${block}--popover-content`} content={rows}>
      <ToggleButton active={isActive} className={`${block}--select-button`}>
        {buttonIcon ?? <SlidersIcon />}
        {typeof buttonLabel === 'function' ? buttonLabel(chosen) : buttonLabel}
        <ChevronDownIcon className={`${block}--arrow-icon`} />
      </ToggleButton>
    </HoverPanel>
  );
}
