/*
 * Shows a floating surface beside a trigger, opened by hovering or by clicking. The handlers of
 * trigger and surface go through `change`, which cancels a pending hover, stores the state and
 * reports it to the caller. In click mode the popover also closes on Escape or an outside
 * interaction, and Tab is steered by hand between trigger and surface.
 */
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { classNames } from '@ui-base/text/class-names';
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from 'react';
import { useEscapeLayer } from './escape-layers';
import type { Alignment, Placement } from './floating-position';
import { FloatingSurface } from './floating-surface';
import { leavingEnd, tabStops } from './tab-order';
import { useOutside } from './use-outside';
import { useTimer } from './use-timer';
import { type TriggerElement, useTrigger } from './use-trigger';

export interface PopoverProps {
  /** The trigger element. */
  children: TriggerElement;
  /**
   * Mounted only while the popover shows, so state kept inside it is lost on closing.
   */
  content: ReactNode;
  placement?: Placement;
  alignment?: Alignment;
  /** Positions the popover beside this element instead of the trigger. */
  anchorRef?: RefObject<HTMLElement | null>;
  trigger?: 'hover' | 'click';
  /**
   * When false, clicking the trigger of an open popover does nothing; Escape still closes it.
   */
  clickToClose?: boolean;
  /** Milliseconds of hovering before it opens. */
  delay?: number;
  /**
   * Takes precedence over the internal state unless undefined, but can't show a popover that is
   * disabled or on an inactive surface.
   */
  open?: boolean;
  onOpenChange?(open: boolean): void;
  /**
   * Tab moves from the trigger into the surface only when this is `dialog`, the default for click
   * mode.
   */
  role?: string;
  ariaLabel?: string;
  ariaHidden?: boolean;
  /** Renders inside the dialog or drawer that contains the trigger. */
  portalWithinModal?: boolean;
  disabled?: boolean;
  className?: string;
  /**
   * Applied after the computed position, so a `top` or `left` here overrides it.
   */
  style?: CSSProperties;
}

/** Matches the containers that host their own popovers. */
export const POPOVER_LAYERS = '.ant-modal, .kx-drawer, [data-kx-popover-layer]';

export function Popover({
  children,
  content,
  placement = 'right',
  alignment,
  anchorRef,
  trigger = 'hover',
  clickToClose = true,
  delay = 300,
  open: given,
  onOpenChange,
  role = trigger === 'click' ? 'dialog' : 'note',
  ariaLabel,
  ariaHidden,
  portalWithinModal,
  disabled,
  className,
  style,
}: PopoverProps) {
  const id = useId();
  const triggerRef = useRef<HTMLElement>(null);
  const surfaceRef = useRef<HTMLElement>(null);
  const timer = useTimer();
  const [own, setOwn] = useState(false);
  const isEnabled = useSurfaceActive() && !disabled;
  const isOpen = given ?? own;
  const isShown = isEnabled && isOpen;
  const isClick = trigger === 'click';

  const change = (next: boolean) => {
    timer.stop();
    setOwn(next);
    // Compares with both states because a controlled `open` can differ from `own`: with `open`
    // true and `own` false, closing must still be reported. Leaving the trigger before the delay
    // ends changes neither, so nothing is reported.
    if (next !== own || next !== isOpen) onOpenChange?.(next);
  };
  const reset = useEffectEvent(() => change(false));
  // Closing here, rather than just hiding, keeps an uncontrolled popover from reappearing when it
  // is enabled again.
  useEffect(() => {
    if (!isEnabled) reset();
  }, [isEnabled]);

  /** Focuses the trigger, or the control inside it. */
  const focusTrigger = () => {
    const element = triggerRef.current;
    if (element) (element.tabIndex < 0 ? tabStops(element)[0] : element)?.focus();
  };
  // A hover popover registers no layer, so Escape passes to the surface below. The focus is moved
  // before closing, while the surface still contains it, and is left alone if it is elsewhere.
  useEscapeLayer(isShown && isClick, () => {
    if (surfaceRef.current?.contains(document.activeElement)) focusTrigger();
    change(false);
    return true;
  });
  const inside = useOutside(isShown && isClick, [triggerRef, surfaceRef], () => change(false), {
    focus: false,
  });

  const enterByTab = (event: KeyboardEvent) => {
    const first = isShown && role === 'dialog' && surfaceRef.current && tabStops(surfaceRef.current)[0];
    // Shift+Tab, and a surface with nothing to focus, are left to the browser.
    if (event.key !== 'Tab' || event.shiftKey || event.defaultPrevented || !first) return;
    event.preventDefault();
    first.focus();
  };
  /** The surface is portalled, so tabbing out of it must continue from the trigger's position. */
  const leaveByTab = (event: KeyboardEvent) => {
    const end = leavingEnd(event, event.currentTarget);
    if (!end) return;
    focusTrigger();
    // Going backwards, the trigger is the destination, so the browser's own step is cancelled and
    // the popover stays open. Going forwards, that step continues from the trigger to the next
    // control, and the popover closes.
    if (end === 'start') event.preventDefault();
    else change(false);
  };

  const hoverHandlers = {
    onMouseEnter: () => timer.start(() => change(true), delay),
    // Also cancels an opening still waiting: leaving after 200 of the default 300 ms never shows
    // the popover.
    onMouseLeave: () => change(false),
  };
  const clickHandlers = {
    onClick: () => (isShown ? clickToClose && change(false) : change(true)),
    onKeyDown: enterByTab,
  };
  const cloned = useTrigger(children, triggerRef, {
    'aria-expanded': children.props['aria-expanded'] ?? isShown,
    ...(isClick ? clickHandlers : hoverHandlers),
  });
  const surfaceHandlers = isClick
    ? { ...inside, onKeyDown: leaveByTab }
    : { onMouseEnter: timer.stop, onMouseLeave: () => change(false) };

  return (
    <>
      {cloned}
      {isShown && (
        <FloatingSurface
          {...surfaceHandlers}
          id={id}
          role={role}
          aria-label={ariaLabel}
          aria-hidden={ariaHidden || undefined}
          anchor={anchorRef ?? triggerRef}
          placement={placement}
          alignment={alignment}
          container={portalWithinModal ? POPOVER_LAYERS : undefined}
          surfaceRef={surfaceRef}
          className={classNames('kx-popover', className)}
          style={style}
        >
          {content}
        </FloatingSurface>
      )}
    </>
  );
}
