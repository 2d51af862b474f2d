import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { DATE_TIME_FIELDS } from '@ui-base/text/format-date-time';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { CopyButton } from '../copying/copy-button';
import { copyThrough } from '../copying/copy-to-clipboard';
import { type BotListMessage, timestampSource } from '../model/list-items';
import { messagePlainText } from '../model/message-text';
import { useMessageEnvironment } from '../parts/message-context';

export function MessageFooter({ message, showsTime }: { message: BotListMessage; showsTime: boolean }) {
  const { texts, locale, onCopy } = useMessageEnvironment();
  const createdAt = new Date(message.createdAt ?? Number.NaN);
  const hasTime = showsTime && !Number.isNaN(createdAt.getTime());
  const text = message.role === 'user' || onCopy ? messagePlainText(message) : '';
  if (!hasTime && !text) return null;
  return (
    <div className="kx-halvet-bot__message-footer">
      {hasTime && <DebugTime message={message} text={createdAt.toLocaleString(locale, DATE_TIME_FIELDS)} />}
      {text && (
        <CopyButton
          className="kx-halvet-bot__copy"
          text={text}
          labels={{ copy: texts.copyMessage, copied: texts.messageCopied }}
          onCopy={onCopy}
        />
      )}
    </div>
  );
}

/** The time of a message. A double click copies the message's diagnostic record. */
function DebugTime({ message, text }: { message: BotListMessage; text: string }) {
  const { texts, onCopy, debugText } = useMessageEnvironment();
  const { copy, status } = useCopyFeedback(message.id);
  const feedback = { idle: undefined, copied: texts.debugCopied, failed: texts.debugCopyFailed }[status];
  const copyRecord = () => copy(() => copyThrough(onCopy, debugText(timestampSource(message))));
  const time = (
    <time dateTime={message.createdAt} onDoubleClick={copyRecord}>
      {text}
    </time>
  );
  if (!feedback) return time;
  return (
    <PathCopyPopover label={feedback} feedback={feedback}>
      {time}
    </PathCopyPopover>
  );
}
