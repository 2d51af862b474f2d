import { consumeKey, isUnhandledEscape, useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useOutside } from '@ui-base/controls/floating/use-outside';
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type KeyboardEvent, type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { dropdownMenuItems, HAS_FOCUS_GROUPS, itemForKey } from './menu-items';

interface MenuOptions {
  /** Whether hovering also opens the menu. */
  hover: boolean;
  /** The open state, when controlled by the caller. */
  open?: boolean;
  onOpenChange?(open: boolean): void;
  disabled: boolean;
}

const HOVER_CLOSE_MS = 150;

/** Manages a menu's open state and its mouse and keyboard navigation. */
export function useMenuKeyboard({ hover, open: given, onOpenChange, disabled }: MenuOptions) {
  const trigger = useRef<HTMLElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const hoverClose = useTimer();
  const isByKeyboard = useRef(false);
  /** The key that decides which item gets the focus once the menu has rendered. */
  const pendingKey = useRef<'ArrowDown' | 'ArrowUp'>(undefined);
  const isEnabled = useSurfaceActive() && !disabled;
  const [own, setOwn] = useState(false);
  const open = isEnabled && (given ?? own);

  useEffect(() => {
    if (isEnabled) return;
    hoverClose.stop();
    setOwn(false);
  }, [isEnabled, hoverClose]);

  const setOpen = (next: boolean) => {
    if (next && !isEnabled) return;
    setOwn(next);
    onOpenChange?.(next);
  };

  const close = (restoreFocus = true) => {
    hoverClose.stop();
    const isFocusInside = menu.current?.contains(document.activeElement);
    if (isEnabled && (restoreFocus || isFocusInside)) trigger.current?.focus();
    setOpen(false);
  };

  const focusItem = (key: string, current: Element | null = null) =>
    itemForKey(key, dropdownMenuItems(menu.current), current)?.focus({ preventScroll: !current });

  const onReady = () => {
    if (pendingKey.current) focusItem(pendingKey.current);
    pendingKey.current = undefined;
  };

  useEscapeLayer(open, () => {
    close();
    return true;
  });
  const inside = useOutside(open, [trigger, menu], () => setOpen(false));

  const leave = ({ pointerType }: PointerEvent) => {
    if (hover && pointerType === 'mouse' && open && !isByKeyboard.current) {
      hoverClose.start(() => close(false), HOVER_CLOSE_MS);
    }
  };

  /** Returns whether the key closed the menu. */
  const closeByKey = (event: KeyboardEvent): boolean => {
    const isEscape = isUnhandledEscape(event);
    if (!open || (!isEscape && event.key !== 'Tab')) return false;
    if (isEscape) consumeKey(event);
    // Tab then continues from the trigger.
    close();
    return true;
  };

  const onTriggerKeyDown = (event: KeyboardEvent) => {
    const { key, currentTarget } = event;
    if (closeByKey(event) || (key !== 'ArrowDown' && key !== 'ArrowUp')) return;
    // When the trigger is an item of another menu, the arrow keys navigate that menu.
    if (!open && currentTarget.closest('[role="menu"]')) return;
    consumeKey(event);
    isByKeyboard.current = true;
    hoverClose.stop();
    if (open) focusItem(key);
    else {
      pendingKey.current = key;
      setOpen(true);
    }
  };

  const onMenuKeyDown = (event: KeyboardEvent) => {
    const target = event.target as Element;
    if (target.closest('[role="menu"]') !== menu.current || closeByKey(event) || event.defaultPrevented)
      return;
    // For an item inside a scrolling wrapper, the browser would scroll instead of moving the focus.
    const isOnDirectItem = target.parentElement === menu.current;
    if (HAS_FOCUS_GROUPS && isOnDirectItem && event.key.startsWith('Arrow')) return;
    const item = itemForKey(event.key, dropdownMenuItems(menu.current), target);
    if (!item) return;
    consumeKey(event);
    item.focus();
  };

  return {
    open,
    trigger,
    menu,
    close,
    setOpen,
    onReady,
    triggerProps: {
      onPointerEnter: ({ pointerType, currentTarget }: PointerEvent) => {
        if (!hover || pointerType !== 'mouse' || currentTarget.matches(':disabled')) return;
        hoverClose.stop();
        isByKeyboard.current = false;
        if (!open) setOpen(true);
      },
      onPointerLeave: leave,
      onClick: ({ detail }: MouseEvent) => {
        hoverClose.stop();
        // A click with `detail` 0 comes from the keyboard.
        isByKeyboard.current = detail === 0;
        if (isByKeyboard.current && !open) pendingKey.current = 'ArrowDown';
        setOpen(!open);
      },
      onKeyDown: onTriggerKeyDown,
    },
    menuProps: {
      ref: menu,
      onPointerEnter: hoverClose.stop,
      onPointerLeave: leave,
      onKeyDown: onMenuKeyDown,
      ...inside,
    },
  };
}
