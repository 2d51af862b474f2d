/*
 * Renders one button that either sends or stops, depending on `sending`. The flag picks the icon,
 * the accessible label and the callback together, so they can't disagree.
 */
import './controls.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps, ReactNode } from 'react';
import { ArrowUpIcon, StopIcon } from '../sender-icons';

export interface SenderSubmitProps {
  /**
   * Both callbacks get the native DOM event, not React's wrapper around it.
   */
  onSend?(event: Event): void;
  onStop?(event: Event): void;
  /** Turns the button into a stop button. */
  sending?: boolean;
  /**
   * Also blocks stopping, since a disabled button fires no clicks in either state.
   */
  disabled?: boolean;
  tip?: ReactNode;
}

export interface SendButtonProps extends SenderSubmitProps, ComponentProps<'button'> {
  shape?: 'square' | 'circle';
}

/**
 * The remaining button props are spread last, so an `onClick` given here replaces the send and
 * stop handling. The tooltip wraps the surrounding div, so its direct child isn't the element that
 * gets disabled.
 */
export function SendButton({
  onSend,
  onStop,
  sending,
  disabled,
  tip,
  shape,
  className,
  ...button
}: SendButtonProps) {
  const t = useAgenticTranslation('senderMobile');
  const sender = useBlockClass('sender');
  const block = `${sender}-send-btn`;
  return (
    <Tooltip content={tip}>
      <div className={block}>
        <button
          type="button"
          aria-label={t(sending ? 'stopTitle' : 'sendTitle')}
          disabled={disabled}
          className={classNames(
            `${sender}-sendBtn`,
            `${block}--submit-button`,
            shape === 'circle' && `${block}--circle`,
            disabled && `${block}--disabled`,
            className,
          )}
          onClick={({ nativeEvent }) => (sending ? onStop : onSend)?.(nativeEvent)}
          {...button}
        >
          {sending ? <StopIcon /> : <ArrowUpIcon />}
        </button>
      </div>
    </Tooltip>
  );
}
