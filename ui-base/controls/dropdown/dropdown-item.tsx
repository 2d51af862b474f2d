import '@ui-base/controls/floating/choice.css';
import { classNames } from '@ui-base/text/class-names';
import { type ComponentProps, useContext } from 'react';
import { DropdownContext } from './dropdown-context';
import { HAS_FOCUS_GROUPS } from './menu-items';

export interface DropdownItemProps extends ComponentProps<'button'> {
  closeOnClick?: boolean;
}

/** The menu closes first, so that what the click opens can take the focus. */
export function DropdownItem({ closeOnClick = true, className, onClick, ...button }: DropdownItemProps) {
  const dropdown = useContext(DropdownContext);
  return (
    <button
      type="button"
      role="menuitem"
      tabIndex={HAS_FOCUS_GROUPS ? undefined : -1}
      {...button}
      className={classNames('kx-choice kx-dropdown__item', className)}
      onClick={(event) => {
        if (closeOnClick) dropdown?.close();
        onClick?.(event);
      }}
    />
  );
}
