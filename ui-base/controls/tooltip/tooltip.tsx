/*
 * Wraps one trigger element and shows a surface beside it while the tooltip is both enabled and
 * open. In hover mode, the events of the trigger and of the tooltip share one timer, so each new
 * request replaces the pending one. In click mode, the trigger toggles the surface without a
 * delay, and a press outside closes it. Escape closes it in both modes.
 */
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import type { Placement } from '@ui-base/controls/floating/floating-position';
import { FloatingSurface } from '@ui-base/controls/floating/floating-surface';
import { useOutside } from '@ui-base/controls/floating/use-outside';
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { type TriggerElement, useTrigger } from '@ui-base/controls/floating/use-trigger';
import { uiLanguage } from '@ui-base/language/ui-language';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { classNames } from '@ui-base/text/class-names';
import {
  type CSSProperties,
  type FocusEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';

export interface TooltipProps {
  children: TriggerElement;
  /** Empty content shows no tooltip. */
  content: ReactNode;
  placement?: Placement;
  trigger?: 'hover' | 'click';
  delay?: number;
  /** Opens on keyboard focus only, not on focus from a click. */
  focusVisibleOnly?: boolean;
  disabled?: boolean;
  className?: string;
  style?: CSSProperties;
  onOpenChange?(open: boolean): void;
  labels?: { close?: string };
}

// Long enough for the pointer to cross over to the tooltip.
const CLOSE_DELAY_MS = 120;

/** A hint beside one element, or a note that a click opens. */
export function Tooltip({
  children,
  content,
  placement = 'top',
  trigger = 'hover',
  delay = 300,
  focusVisibleOnly,
  disabled,
  className,
  style,
  onOpenChange,
  labels,
}: TooltipProps) {
  const id = useId();
  const triggerRef = useRef<HTMLElement>(null);
  const surfaceRef = useRef<HTMLElement>(null);
  const timer = useTimer();
  const [isOpen, setOpen] = useState(false);
  // The number 0 isn't empty and gets a tooltip.
  const isEmpty = content === undefined || content === null || content === '' || content === false;
  const isEnabled = useSurfaceActive() && !disabled && !isEmpty;
  const isShown = isEnabled && isOpen;
  const isClick = trigger === 'click';

  // Without this reset, a tooltip that was open when it got disabled would reappear by itself once
  // enabled again.
  useEffect(() => {
    if (isEnabled) return;
    timer.stop();
    setOpen(false);
  }, [isEnabled, timer]);

  // The timer stops even if the state already matches, which drops a request that is still
  // pending. Leaving the trigger before the tooltip opened therefore reports nothing to
  // `onOpenChange`.
  const change = (next: boolean) => {
    timer.stop();
    if (next === isOpen) return;
    setOpen(next);
    onOpenChange?.(next);
  };
  const requestOpen = () => {
    if (isEnabled) timer.start(() => change(true), delay);
  };
  const requestClose = () => timer.start(() => change(false), CLOSE_DELAY_MS);
  const openOnFocus = ({ currentTarget }: FocusEvent) => {
    // Focus events bubble in React, so the focused element may be inside the trigger; `:has`
    // covers that case.
    if (!focusVisibleOnly || currentTarget.matches(':focus-visible, :has(:focus-visible)')) requestOpen();
  };

  useEscapeLayer(isShown, () => {
    change(false);
    return true;
  });
  // The trigger counts as inside. Otherwise its mousedown would close the surface, and the click
  // that follows would open it again.
  const inside = useOutside(isShown && isClick, [triggerRef, surfaceRef], () => change(false), {
    focus: false,
  });

  // `useTrigger` chains handlers but overwrites other props, so the trigger's own
  // `aria-describedby` has to be carried over here.
  const own = children.props;
  const differsFromLabel = content !== own['aria-label'];
  const cloned = useTrigger(
    children,
    triggerRef,
    isClick
      ? { 'aria-expanded': isShown, onClick: () => isEnabled && change(!isOpen) }
      : {
          'aria-describedby': own['aria-describedby'] ?? (isShown && differsFromLabel ? id : undefined),
          onMouseEnter: requestOpen,
          onMouseLeave: requestClose,
          onFocus: openOnFocus,
          onBlur: requestClose,
        },
  );
  const surfaceProps = isClick
    ? { ...inside, role: 'dialog', 'aria-label': labels?.close ?? (uiLanguage() === 'en' ? 'Close' : '关闭') }
    : { role: 'tooltip', onMouseEnter: timer.stop, onMouseLeave: requestClose };

  return (
    <>
      {cloned}
      {isShown && (
        <FloatingSurface
          {...surfaceProps}
          id={id}
          anchor={triggerRef}
          placement={placement}
          surfaceRef={surfaceRef}
          className={classNames('kx-tooltip', className)}
          style={style}
        >
          {content}
        </FloatingSurface>
      )}
    </>
  );
}
