/*
 * Renders the queue as a list whose rows can be dragged by pointer or keyboard. A drop becomes a
 * `move` operation, which passes the reordered list to the host; the rows settle in their new
 * order only when the host hands that list back as `items`. Hosts can replace single rows or the
 * whole layout, and the limits on movement and scrolling apply only when they replace neither.
 */
import './send-message-queue.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import {
  type Announcements,
  AutoScrollActivator,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  type Modifier,
  PointerSensor,
  type UniqueIdentifier,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { SortableContext, sortableKeyboardCoordinates, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { clamp } from '@ui-base/numbers/clamp';
import { classNames } from '@ui-base/text/class-names';
import { useRef } from 'react';
import { queueOperations } from './queue-operations';
import type { SendMessageQueueProps } from './queue-types';
import { SortableQueueItem } from './sortable-queue-item';

/**
 * A press that moves less than 6px stays a click.
 */
const POINTER = { activationConstraint: { distance: 6 } };
const KEYBOARD = { coordinateGetter: sortableKeyboardCoordinates };

/** The messages that wait for the assistant to finish. The host owns the list. */
export function SendMessageQueue(queue: SendMessageQueueProps) {
  const { items, editingId, disabled = false, render, renderItem, className, style } = queue;
  const t = useAgenticTranslation('sendMessageQueue');
  const block = useBlockClass('send-message-queue');
  const listRef = useRef<HTMLDivElement>(null);
  const sensors = useSensors(useSensor(PointerSensor, POINTER), useSensor(KeyboardSensor, KEYBOARD));
  // Must follow the hooks, whose order may not change when the list empties. A custom `render` is
  // still called with no items.
  if (!items.length && !render) return null;

  const operations = queueOperations(queue);
  const indexOf = (id: UniqueIdentifier) => items.findIndex((item) => item.id === id);
  // `over` is null without a drop target, and an unknown id gives -1, which `move` ignores.
  const drop = ({ active, over }: DragEndEvent) =>
    over && operations.move(String(active.id), indexOf(over.id));
  // Spoken positions count from 1.
  const announcements: Announcements = {
    onDragStart: () => t('dragAnnouncements.start'),
    onDragOver: ({ over }) =>
      over ? t('dragAnnouncements.over', { position: indexOf(over.id) + 1, count: items.length }) : undefined,
    onDragEnd: ({ over }) => t(over ? 'dragAnnouncements.end' : 'dragAnnouncements.cancel'),
    onDragCancel: () => t('dragAnnouncements.cancel'),
  };
  // Allows only vertical movement within the list. For a list from 100 to 400 and a row from 150
  // to 190, `y` stays between -50 and 210. Until both are measured, `y` passes unchanged.
  const stayInList: Modifier = ({ transform, draggingNodeRect: row }) => {
    const list = listRef.current?.getBoundingClientRect();
    return {
      ...transform,
      x: 0,
      y: list && row ? clamp(transform.y, list.top - row.top, list.bottom - row.bottom) : transform.y,
    };
  };
  const isDefaultLook = !render && !renderItem;
  const modifiers = isDefaultLook ? [stayInList] : [];
  // A custom look gets the library's standard scrolling (`true`). Otherwise the edges of the
  // dragged row, not the pointer, trigger it.
  const autoScroll = !isDefaultLook || {
    activator: AutoScrollActivator.DraggableRect,
    // Keeps the page and other outer containers still during a drag.
    canScroll: (element: Element) => element === listRef.current,
  };
  const itemsNode = items.map((item, index) => (
    <SortableQueueItem
      key={item.id}
      queue={queue}
      operations={operations}
      item={item}
      index={index}
      modifiers={modifiers}
    />
  ));

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={modifiers}
      autoScroll={autoScroll}
      accessibility={{ announcements, screenReaderInstructions: { draggable: t('dragInstructions') } }}
      onDragEnd={drop}
    >
      <SortableContext items={items} strategy={verticalListSortingStrategy}>
        {render ? (
          render({ ...operations, items, disabled, editingId, itemsNode })
        ) : (
          // biome-ignore lint/a11y: a host's own rows may be any element, so this can't be a `ul`
          <div
            ref={listRef}
            role="list"
            aria-label={t('queue')}
            aria-disabled={disabled || undefined}
            className={classNames(block, className)}
            style={style}
          >
            {itemsNode}
          </div>
        )}
      </SortableContext>
    </DndContext>
  );
}
