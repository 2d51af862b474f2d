/*
 * Renders a native button that doesn't submit a form unless the caller passes another `type`. The
 * caller's props are spread after `type` and `aria-busy` and so can override them. A loading
 * button isn't disabled; instead, its click handler is exchanged for one that cancels the default
 * action.
 */
import './button.css';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps, MouseEvent } from 'react';
import { LoadingIcon } from './loading-icon';

export interface ButtonProps extends ComponentProps<'button'> {
  size?: 'small' | 'default';
  variant?: 'primary' | 'secondary' | 'text';
  /** Shows a spinner and ignores clicks, but stays focusable. */
  loading?: boolean;
}

export function Button({
  size = 'default',
  variant = 'secondary',
  loading = false,
  className,
  children,
  onClick,
  ...button
}: ButtonProps) {
  return (
    <button
      type="button"
      aria-busy={loading || undefined}
      {...button}
      className={classNames(
        `kx-button kx-button--${size} kx-button--${variant}`,
        loading && 'kx-button--loading',
        className,
      )}
      onClick={loading ? ignoreClick : onClick}
    >
      {loading && <LoadingIcon className="kx-button__spinner" />}
      {children}
    </button>
  );
}

// Stops a loading button from submitting its form again.
const ignoreClick = (event: MouseEvent) => event.preventDefault();
