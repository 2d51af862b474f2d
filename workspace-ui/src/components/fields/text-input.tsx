/*
 * Builds a single-line input inside a styled frame that can also hold a prefix and a suffix. The
 * frame takes the class, the style and the size, while the remaining props reach the native input.
 * Mouse handlers on the frame make its whole surface act as part of the input.
 */
import './text-input.css';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps, MouseEvent, ReactNode } from 'react';

export type InputSize = 'small' | 'default';

export interface InputFrameProps extends ComponentProps<'span'> {
  size?: InputSize;
  disabled?: boolean;
}

/** The border and background shared by all input fields. */
export function InputFrame({ size = 'default', disabled, className, ...span }: InputFrameProps) {
  return (
    <span
      {...span}
      className={classNames('kx-input', `kx-input--${size}`, disabled && 'kx-input--disabled', className)}
    />
  );
}

/**
 * The native `size` is a number and the native `prefix` a string, so both are removed before being
 * redefined.
 */
export interface TextInputProps extends Omit<ComponentProps<'input'>, 'size' | 'prefix'> {
  size?: InputSize;
  prefix?: ReactNode;
  suffix?: ReactNode;
  /** Set to false for an interactive suffix. */
  suffixAriaHidden?: boolean;
}

export function TextInput({
  size,
  prefix,
  suffix,
  suffixAriaHidden = true,
  className,
  style,
  disabled,
  ...input
}: TextInputProps) {
  return (
    <InputFrame
      role="presentation"
      size={size}
      disabled={disabled}
      className={className}
      style={style}
      onMouseDown={(event) => {
        // A press on the padding or an affix would otherwise take the focus away from the input.
        if (event.target !== inputOf(event)) event.preventDefault();
      }}
      onClick={(event) => {
        // A control in the suffix can call `preventDefault` in its own click handler to keep the
        // focus from moving to the input.
        if (!disabled && !event.defaultPrevented) inputOf(event)?.focus();
      }}
    >
      {prefix && (
        <span className="kx-input__affix" aria-hidden="true">
          {prefix}
        </span>
      )}
      <input {...input} disabled={disabled} className="kx-input__element" />
      {suffix && (
        <span className="kx-input__affix" aria-hidden={suffixAriaHidden || undefined}>
          {suffix}
        </span>
      )}
    </InputFrame>
  );
}

const inputOf = ({ currentTarget }: MouseEvent) => currentTarget.querySelector('input');
