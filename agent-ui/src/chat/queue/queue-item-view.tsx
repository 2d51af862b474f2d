/*
 * Draws one queued message as a row: a drag handle, the attachments, the text and the action
 * buttons. It holds no state and decides nothing about locking or order; flags, handlers and DOM
 * props all arrive ready in `row`. An entry that is being edited shows a status in place of its
 * buttons.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { PenIcon, TrashIcon } from '../sender/sender-icons';
import { QueueAttachmentsPopover } from './queue-attachments-popover';
import { GripIcon, SendNowIcon } from './queue-icons';
import type { QueueItemContext } from './queue-types';

/** The default row of the queue. */
export function QueueItemView({ row }: { row: QueueItemContext }) {
  const { item, index, disabled, isEditing, isDragging } = row;
  const t = useAgenticTranslation('sendMessageQueue');
  const block = useBlockClass('send-message-queue');
  // Blank text falls back to a generic word, but only without attachments, since their button
  // already stands for the message. The `title` keeps the text untrimmed.
  const { text = '', attachments = [] } = item;
  // An action without a callback is left out, so a queue with only `onDelete` gets one button.
  // Each `key` is also the translation key for the tooltip and the label.
  const actions = [
    { key: 'immediatelySend', Icon: SendNowIcon, run: row.onImmediatelySend },
    { key: 'edit', Icon: PenIcon, run: row.onEdit },
    { key: 'delete', Icon: TrashIcon, run: row.onDelete },
  ].filter(({ run }) => run);

  // `className` follows the spread, so one inside `itemProps` would be lost.
  return (
    <div
      {...row.itemProps}
      className={classNames(
        `${block}-item`,
        isDragging && `${block}-item-placeholder`,
        isEditing && `${block}-item-editing`,
        disabled && `${block}-item-disabled`,
      )}
    >
      {row.draggable && (
        <button {...row.dragHandleProps} className={`${block}-drag`}>
          <GripIcon />
        </button>
      )}
      {attachments.length > 0 && <QueueAttachmentsPopover attachments={attachments} />}
      <span className={`${block}-text`} title={text}>
        {text.trim() || (attachments.length ? null : t('message'))}
      </span>
      {isEditing ? (
        <span role="status" className={`${block}-editing`}>
          {t('editing')}
        </span>
      ) : (
        <span className={`${block}-actions`}>
          {actions.map(({ key, Icon, run }) => (
            <Tooltip key={key} content={t(key)}>
              <button
                type="button"
                aria-label={`${t(key)} ${index + 1}`}
                disabled={disabled}
                className={`${block}-action`}
                onClick={run}
              >
                <Icon />
              </button>
            </Tooltip>
          ))}
        </span>
      )}
    </div>
  );
}
