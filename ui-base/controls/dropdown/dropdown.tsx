/*
 * Renders a trigger and, while open, a portalled menu beside it. `useMenuKeyboard` holds the open
 * state, the refs and the event handlers; its result goes to the trigger, to the menu element and,
 * through the context, to the items. Once the surface is mounted, `onReady` lets the hook focus
 * the item that the opening key asked for.
 */
import './dropdown.css';
import type { Alignment, Placement } from '@ui-base/controls/floating/floating-position';
import { PopoverSurface } from '@ui-base/controls/floating/popover-surface';
import { type TriggerElement, useTrigger } from '@ui-base/controls/floating/use-trigger';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, useId } from 'react';
import { DropdownContext } from './dropdown-context';
import { useMenuKeyboard } from './use-menu-keyboard';

export interface DropdownProps {
  trigger: TriggerElement;
  /** The items. */
  children: ReactNode;
  /**
   * With `hover`, only a mouse opens the menu by entering the trigger; a click still toggles it.
   */
  triggerMode?: 'click' | 'hover';
  disabled?: boolean;
  placement?: Placement;
  alignment?: Alignment;
  /**
   * Undefined leaves the state to the menu itself. Even `true` shows nothing while the menu is
   * disabled or its surface inactive.
   */
  open?: boolean;
  /**
   * Not called when the menu closes because it was disabled or its surface became inactive.
   */
  onOpenChange?(open: boolean): void;
  /** The class of the floating surface; the menu inside it uses `menuClassName`. */
  className?: string;
  menuClassName?: string;
}

/** A menu of commands under its trigger. */
export function Dropdown({
  trigger,
  children,
  triggerMode = 'click',
  disabled = false,
  placement,
  alignment = 'end',
  open,
  onOpenChange,
  className,
  menuClassName,
}: DropdownProps) {
  const id = useId();
  const keyboard = useMenuKeyboard({ hover: triggerMode === 'hover', open, onOpenChange, disabled });
  // The menu is labelled by its trigger, so both must use the same id; one given by the caller is
  // kept.
  const triggerId = trigger.props.id ?? `${id}-trigger`;
  const menuId = `${id}-menu`;
  const cloned = useTrigger(trigger, keyboard.trigger, {
    id: triggerId,
    'aria-haspopup': 'menu',
    'aria-expanded': keyboard.open,
    'aria-controls': keyboard.open ? menuId : undefined,
    ...keyboard.triggerProps,
  });
  // The trigger stays outside the provider, so an item that opens a nested menu still reads the
  // context of the menu it belongs to.
  return (
    <>
      {cloned}
      {keyboard.open && (
        <PopoverSurface
          anchor={keyboard.trigger}
          placement={placement}
          alignment={alignment}
          className={className}
          onReady={keyboard.onReady}
        >
          <DropdownContext value={keyboard}>
            <div
              {...keyboard.menuProps}
              {...FOCUS_GROUP}
              role="menu"
              id={menuId}
              aria-labelledby={triggerId}
              tabIndex={-1}
              className={classNames('kx-dropdown__menu', menuClassName)}
            >
              {children}
            </div>
          </DropdownContext>
        </PopoverSurface>
      )}
    </>
  );
}

// React's types don't include this attribute yet.
const FOCUS_GROUP = { focusgroup: 'menu nomemory' };
