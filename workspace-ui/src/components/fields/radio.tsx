/*
 * Draws a styled radio around a native input, inside a label so that a click on the text selects
 * it. The state comes from the `checked` prop or, without it, from the component's own state, and
 * the classes follow that value. Remaining props go to the label, not to the input.
 */
import './choice-control.css';
import './radio.css';
import { classNames } from '@ui-base/text/class-names';
import { type ChangeEvent, type ComponentProps, useState } from 'react';

export interface RadioProps extends Omit<ComponentProps<'label'>, 'onChange'> {
  /** If omitted, the radio is uncontrolled. */
  checked?: boolean;
  defaultChecked?: boolean;
  value?: string;
  name?: string;
  disabled?: boolean;
  onChange?(checked: true, event: ChangeEvent<HTMLInputElement>): void;
}

export function Radio({
  checked: given,
  defaultChecked = false,
  value = '',
  name,
  disabled = false,
  onChange,
  className,
  children,
  ...label
}: RadioProps) {
  const [own, setOwn] = useState(defaultChecked);
  // `??` lets an explicit false win over the own state; only null or undefined falls back to it.
  const checked = given ?? own;
  const states = [checked && 'kx-radio--checked', disabled && 'kx-radio--disabled'];
  return (
    <label
      {...label}
      className={classNames('kx-radio', ...states, className)}
      aria-disabled={disabled || undefined}
    >
      <input
        type="radio"
        name={name}
        value={value}
        disabled={disabled}
        checked={checked}
        onChange={(event) => {
          // The own state is set for a controlled radio too, where it stays hidden behind
          // `checked`.
          setOwn(true);
          onChange?.(true, event);
        }}
      />
      <span className="kx-radio__mask" aria-hidden="true" />
      {children && <span className="kx-radio__text">{children}</span>}
    </label>
  );
}
