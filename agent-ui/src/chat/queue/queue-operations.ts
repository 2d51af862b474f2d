/*
 * Turns the queue's callbacks into operations that take an entry's id. Each looks the id up in the
 * current list and checks the lock before it calls the host.
 */
import { arrayMove } from '@dnd-kit/sortable';
import type { QueuedMessage, QueueOperations, SendMessageQueueProps } from './queue-types';

export const isLocked = (queue: SendMessageQueueProps, item: QueuedMessage): boolean =>
  Boolean(queue.disabled || item.disabled || item.id === queue.editingId);

/** The operations ignore entries that are unknown, disabled or being edited. */
export function queueOperations(queue: SendMessageQueueProps): QueueOperations {
  const { items } = queue;
  const withEntry = (run: ((item: QueuedMessage, index: number) => void) | undefined) => (id: string) => {
    const index = items.findIndex((item) => item.id === id);
    const item = items[index];
    if (item && !isLocked(queue, item)) run?.(item, index);
  };
  return {
    immediatelySend: withEntry(queue.onImmediatelySend),
    edit: withEntry(queue.onEdit),
    delete: withEntry(queue.onDelete),
    // `toIndex` is the place in the list after the move. A fraction, -1 or an index past the end
    // finds no entry, so nothing is reported.
    move(id, toIndex) {
      const moveEntry = withEntry((_, index) => {
        if (items[toIndex] && toIndex !== index) queue.onReorder?.(arrayMove(items, index, toIndex));
      });
      moveEntry(id);
    },
  };
}
