import './text-input.css';
import './text-area.css';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps } from 'react';

/** A multi-line input with the same frame as `TextInput`. */
export function TextArea({ className, ...textarea }: ComponentProps<'textarea'>) {
  return (
    <textarea
      {...textarea}
      className={classNames('kx-input kx-text-area', textarea.disabled && 'kx-input--disabled', className)}
    />
  );
}
