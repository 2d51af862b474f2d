/*
 * A button that flips between pressed and not pressed, with its state held by the host or by
 * itself.
 */
import './controls.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Button } from '@ui-base/controls/primitives/button';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps } from 'react';

export interface ToggleButtonProps extends Omit<ComponentProps<'button'>, 'defaultValue' | 'onChange'> {
  active?: boolean;
  defaultValue?: boolean;
  onChange?(active: boolean): void;
}

export function ToggleButton(props: ToggleButtonProps) {
  // `disabled` stays in `button`, so it reaches the element and also adds a class.
  const { active, defaultValue, onChange, onClick, className, ...button } = props;
  const block = useBlockClass('sender-toggle-button');
  // The presence of `active` makes it controlled, and undefined then shows as not pressed.
  const [isActive = false, setActive] = useControllableValue({
    isControlled: 'active' in props,
    value: active,
    defaultValue,
    onChange,
  });
  return (
    <Button
      aria-pressed={isActive}
      {...button}
      className={classNames(
        `${block}--button`,
        isActive && `${block}--active`,
        props.disabled && `${block}--disabled`,
        className,
      )}
      onClick={(event) => {
        // The state changes first, so the host's `onChange` is asked to flip the value before its
        // `onClick` runs.
        setActive(!isActive);
        onClick?.(event);
      }}
    />
  );
}
