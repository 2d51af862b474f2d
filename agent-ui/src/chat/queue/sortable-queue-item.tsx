/*
 * Connects one queue entry to the drag library and gathers all that a row needs into a
 * `QueueItemContext`. Either the host's `renderItem` or the default view draws from it. While a
 * default row is dragged, it stays in the list as a placeholder and a floating copy follows the
 * pointer.
 */
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { DragOverlay, type Modifier } from '@dnd-kit/core';
import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { createPortal } from 'react-dom';
import { QueueItemView } from './queue-item-view';
import { isLocked } from './queue-operations';
import type { QueuedMessage, QueueItemContext, QueueOperations, SendMessageQueueProps } from './queue-types';

interface SortableQueueItemProps {
  queue: SendMessageQueueProps;
  operations: QueueOperations;
  item: QueuedMessage;
  index: number;
  /** Restricts the movement of the floating copy. */
  modifiers: Modifier[];
}

export function SortableQueueItem({ queue, operations, item, index, modifiers }: SortableQueueItemProps) {
  const t = useAgenticTranslation('sendMessageQueue');
  const { getPrefixCls, getPopupContainer } = useViewerConfig();
  const disabled = isLocked(queue, item);
  // Dragging is on by default but needs `onReorder`, as nothing else could store the new order.
  const draggable = queue.draggable !== false && queue.onReorder !== undefined;
  const { attributes, listeners, setNodeRef, setActivatorNodeRef, transform, transition, isDragging } =
    useSortable({
      id: item.id,
      // Other rows may still be dropped at the place of a locked one.
      disabled: { draggable: disabled || !draggable, droppable: false },
      attributes: { roleDescription: t('drag') },
    });

  // Actions pass only the id, and `operations` checks the lock again when they run. `itemProps`
  // and `dragHandleProps` carry the refs, so a custom row must spread both to be sortable.
  const row: QueueItemContext = {
    item,
    index,
    disabled,
    draggable,
    isDragging,
    isEditing: item.id === queue.editingId,
    itemProps: {
      ref: setNodeRef,
      role: 'listitem',
      style: { transform: CSS.Translate.toString(transform), transition },
    },
    dragHandleProps: {
      ...attributes,
      ...listeners,
      ref: setActivatorNodeRef,
      type: 'button',
      disabled: disabled || !draggable,
      'aria-label': `${t('drag')} ${index + 1}`,
    },
    onImmediatelySend: queue.onImmediatelySend && (() => operations.immediatelySend(item.id)),
    onEdit: queue.onEdit && (() => operations.edit(item.id)),
    onDelete: queue.onDelete && (() => operations.delete(item.id)),
  };
  // Custom rows get no floating copy; the transform in `itemProps` moves them.
  if (queue.renderItem) return queue.renderItem(row);

  // The copy gets empty props so that it doesn't register a second element under the same id, and
  // `isDragging: false` so that it doesn't look like the placeholder.
  const copy = isDragging && (
    <DragOverlay dropAnimation={null} modifiers={modifiers}>
      <div inert className={getPrefixCls('send-message-queue-item-dragging')}>
        <QueueItemView row={{ ...row, isDragging: false, itemProps: {}, dragHandleProps: {} }} />
      </div>
    </DragOverlay>
  );
  // React context passes through the portal, so the overlay still finds its drag context.
  return (
    <>
      <QueueItemView row={row} />
      {copy && createPortal(copy, getPopupContainer())}
    </>
  );
}
