import './notice.css';
import { classNames } from '@ui-base/text/class-names';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type FocusEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { NoticeIcon } from './notice-icon';

export interface NoticeProps {
  notice: NoticeData;
  closeLabel: string;
  onRemove(id: string): void;
  /** False while the notice is leaving, which stops its countdown. */
  active: boolean;
  /** The BEM block of its class names. */
  kind: string;
  footer?: ReactNode;
}

const DEFAULT_DURATION_MS = 3000;

/** Calls `onRemove` after the notice's duration, unless it is hovered or focused. */
export function Notice({ notice, closeLabel, onRemove, active, kind, footer }: NoticeProps) {
  const { type, title, content, icon, showIcon = true, closable = true, closeIcon, btn } = notice;
  const root = useRef<HTMLDivElement>(null);
  const [openedFrom] = useState(() => document.activeElement);
  const dismiss = () => {
    notice.onDismiss?.();
    onRemove(notice.id);
  };
  const attention = useCountdown(notice, active, dismiss);
  const block = `kx-${kind}`;

  const close = () => {
    if (root.current?.contains(document.activeElement)) focusNext(root.current, block, openedFrom);
    dismiss();
  };

  return (
    <div
      ref={root}
      className={classNames(`${block} ${block}--${type}`, closable && `${block}--closable`, notice.className)}
      style={notice.style}
      aria-busy={type === 'loading' || undefined}
      {...attention}
    >
      {showIcon && (type !== 'normal' || icon) && (
        <span className={`${block}__icon`} aria-hidden="true">
          {icon ?? <NoticeIcon type={type} />}
        </span>
      )}
      <div className={`${block}__body`}>
        {title && <div className={`${block}__title`}>{title}</div>}
        <div className={`${block}__content`}>{content}</div>
        {btn && <div className={`${block}__actions`}>{btn}</div>}
      </div>
      {closable && (
        <button type="button" className={`${block}__close`} aria-label={closeLabel} onClick={close}>
          {closeIcon ?? <RemoveIcon width={16} height={16} aria-hidden="true" />}
        </button>
      )}
      {footer && <div className={`${block}__footer`}>{footer}</div>}
    </div>
  );
}

/** The countdown restarts after each hover or focus, and whenever the notice changes. */
function useCountdown(notice: NoticeData, active: boolean, onEnd: () => void) {
  const [isHovered, setHovered] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const { duration = DEFAULT_DURATION_MS } = notice;
  const end = useEffectEvent(onEnd);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed notice restarts the countdown
  useEffect(() => {
    if (!active || duration <= 0 || isHovered || isFocused) return;
    const timer = setTimeout(() => end(), duration);
    return () => clearTimeout(timer);
  }, [notice, duration, active, isHovered, isFocused]);

  return {
    onMouseEnter: () => setHovered(true),
    onMouseLeave: () => setHovered(false),
    onFocus: () => setFocused(true),
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
      // When the whole window loses the focus, the notice still counts as focused.
      if (!currentTarget.contains(relatedTarget ?? document.activeElement)) setFocused(false);
    },
  };
}

/** Moves the focus to a neighbour's close button, or else to the previously focused element. */
function focusNext(notice: HTMLElement, block: string, openedFrom: Element | null): void {
  const region = notice.closest(`.${block}-stack`);
  const buttons = [...(region?.querySelectorAll<HTMLElement>(`.${block}__close`) ?? [])];
  const neighbour = buttons.find((button) => !notice.contains(button) && !button.closest('[inert]'));
  const target = neighbour ?? openedFrom;
  if (target instanceof HTMLElement && target.isConnected) target.focus();
}
