/*
 * Draws the button that stands for a level, with its icon, label, suffix and arrow. Other button
 * props pass through to the element, so the caller can attach handlers.
 */
import { classNames } from '@ui-base/text/class-names';
import { ChevronDownIcon } from '@workspace-ui/icons/interface-icons';
import type { ComponentProps, ReactNode } from 'react';

export interface SelectorTriggerProps extends Omit<ComponentProps<'button'>, 'disabled'> {
  icon?: ReactNode;
  label?: string;
  suffix?: ReactNode;
  ariaLabel?: string;
  isDisabled?: boolean;
  isOpen?: boolean;
}

/** Shows a level's current selection and opens its list. */
export function SelectorTrigger({
  icon,
  label,
  suffix,
  ariaLabel,
  isDisabled,
  isOpen = false,
  className,
  ...button
}: SelectorTriggerProps) {
  // The caller's props come after the type and the title and can replace them, but before the
  // class, aria and disabled attributes, which this component decides. A disabled trigger
  // announces no popup, since it can't open one.
  return (
    <button
      type="button"
      title={label}
      {...button}
      className={classNames('kx-scope-level__trigger', className)}
      aria-label={ariaLabel}
      aria-haspopup={isDisabled ? undefined : 'listbox'}
      aria-expanded={isDisabled ? undefined : isOpen}
      disabled={isDisabled}
    >
      {icon && <span className="kx-scope-level__icon">{icon}</span>}
      {label && <span className="kx-scope-level__label">{label}</span>}
      {suffix}
      <ChevronDownIcon className="kx-scope-level__arrow" width={12} height={12} />
    </button>
  );
}
