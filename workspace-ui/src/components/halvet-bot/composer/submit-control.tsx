/*
 * Shows the stop button, the send button or both. Stop is there whenever `onStop` is given, and
 * send gives way to it only if the next message has to wait for the reply, so at least one button
 * remains.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { lineIcon } from '@ui-base/icons/line-art';
import type { BotTexts } from '../texts/halvet-bot-texts';

const ArrowUpIcon = lineIcon(16, 'M8 13V3M3.5 7.5 8 3l4.5 4.5');

interface SubmitControlProps {
  texts: BotTexts;
  canSend: boolean;
  /** No message can be sent until the reply ends. */
  isWaitingForReply: boolean;
  /**
   * Takes the place of the send label in the tooltip; the button's accessible name stays the same.
   */
  blockedTip?: string;
  onSend(): void;
  /** Given while there is a reply that can be stopped. */
  onStop?(): void;
}

export function SubmitControl({
  texts,
  canSend,
  isWaitingForReply,
  blockedTip,
  onSend,
  onStop,
}: SubmitControlProps) {
  // Browsers send no mouse events from a disabled button, so the span around it gives the tooltip
  // something to react to when sending is blocked.
  return (
    <div className="kx-halvet-bot__submit-actions">
      {onStop && (
        <Tooltip content={texts.stop}>
          <Button
            variant="primary"
            className="kx-halvet-bot__submit kx-halvet-bot__submit--stop"
            aria-label={texts.stop}
            onClick={onStop}
          >
            <span className="kx-halvet-bot__stop-icon" />
          </Button>
        </Tooltip>
      )}
      {!(onStop && isWaitingForReply) && (
        <Tooltip content={blockedTip ?? texts.send}>
          <span className="kx-halvet-bot__submit-wrap">
            <Button
              variant="primary"
              className="kx-halvet-bot__submit"
              aria-label={texts.send}
              disabled={!canSend}
              onClick={onSend}
            >
              <ArrowUpIcon aria-hidden="true" />
            </Button>
          </span>
        </Tooltip>
      )}
    </div>
  );
}
