/*
 * Draws a checkbox as a label around a native input, with a decorative mask that carries the icon.
 * The shown state comes from the caller if given and from local state otherwise; a change updates
 * the local state first and then reports the new value. The native input handles keyboard and
 * focus, so the mask is hidden from assistive technology.
 */
import '@workspace-ui/components/fields/choice-control.css';
import './checkbox.css';
import { classNames } from '@ui-base/text/class-names';
import { CheckIcon } from '@workspace-ui/icons/interface-icons';
import { type ChangeEvent, type ComponentProps, type ReactNode, useState } from 'react';

export interface CheckboxProps extends Omit<ComponentProps<'label'>, 'onChange'> {
  /** Without it the checkbox keeps its own state. */
  checked?: boolean;
  defaultChecked?: boolean;
  /** Only changes the look: some of what the checkbox stands for is chosen. */
  indeterminate?: boolean;
  icon?: ReactNode;
  disabled?: boolean;
  inputTabIndex?: number;
  onChange?(checked: boolean, event: ChangeEvent<HTMLInputElement>): void;
}

export function Checkbox({
  checked: given,
  defaultChecked = false,
  indeterminate = false,
  icon = <CheckIcon width={12} height={12} focusable="false" />,
  disabled = false,
  inputTabIndex,
  onChange,
  className,
  children,
  ...label
}: CheckboxProps) {
  const [own, setOwn] = useState(defaultChecked);
  // Only undefined hands control to the local state; a given false keeps the box unchecked.
  const checked = given ?? own;
  const states = [
    checked && 'kx-checkbox--checked',
    indeterminate && 'kx-checkbox--indeterminate',
    disabled && 'kx-checkbox--disabled',
  ];
  return (
    <label
      {...label}
      className={classNames('kx-checkbox', ...states, className)}
      aria-disabled={disabled || undefined}
    >
      <input
        type="checkbox"
        checked={checked}
        disabled={disabled}
        tabIndex={inputTabIndex}
        onChange={(event) => {
          // This runs in controlled use too, where the given value still decides what is shown.
          setOwn(event.target.checked);
          onChange?.(event.target.checked, event);
        }}
      />
      <span className="kx-checkbox__mask" aria-hidden="true">
        {icon}
      </span>
      {children && <span className="kx-checkbox__text">{children}</span>}
    </label>
  );
}
