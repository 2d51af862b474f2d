/*
 * Shows attachments that can be reordered by mouse, touch or keyboard. SortableUploadList keeps
 * the uid being dragged and the current target, which dnd-kit's move events update through
 * targetOf. The end of a drag is turned into a new array by moveToTarget and reported through
 * onChange. The list stays the caller's, so the new order shows only once fileList comes back
 * changed. SortableUploadItem puts each uid into the DOM, where the code for drops from outside
 * reads it.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import {
  DndContext,
  type DragMoveEvent,
  DragOverlay,
  defaultDropAnimationSideEffects,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  horizontalListSortingStrategy,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
} from '@dnd-kit/sortable';
import { classNames } from '@ui-base/text/class-names';
import { type CSSProperties, type ReactNode, type SyntheticEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import type { UploadFileRecord } from '../upload-types';
import {
  centreDistanceCollision,
  centreOf,
  type DropTarget,
  type InsertPosition,
  moveToTarget,
} from './sorting';

interface SortableUploadListProps {
  fileList: UploadFileRecord[];
  /** Where files that are dragged in from outside would land. */
  externalTarget?: DropTarget;
  renderItem(record: UploadFileRecord): ReactNode;
  onChange?(fileList: UploadFileRecord[]): void;
  onDragStateChange?(isDragging: boolean): void;
}

/**
 * A press becomes a drag only after 8 pixels of movement, so a plain click still reaches the
 * buttons inside an item.
 */
const POINTER = { activationConstraint: { distance: 8 } };
const KEYBOARD = { coordinateGetter: sortableKeyboardCoordinates };
const DROP_ANIMATION = {
  sideEffects: defaultDropAnimationSideEffects({ styles: { active: { opacity: '0.5' } } }),
};
const silent = () => undefined;
/**
 * Takes the place of dnd-kit's built-in English announcements and instructions.
 */
const ACCESSIBILITY = {
  announcements: { onDragStart: silent, onDragOver: silent, onDragEnd: silent, onDragCancel: silent },
  screenReaderInstructions: { draggable: '' },
};

/** The items stay in place during a drag: a copy follows the pointer, and a bar shows where it will land. */
export function SortableUploadList({
  fileList,
  externalTarget,
  renderItem,
  onChange,
  onDragStateChange,
}: SortableUploadListProps) {
  const block = useBlockClass('upload-file-list');
  const { getPopupContainer } = useViewerConfig();
  const sensors = useSensors(
    useSensor(MouseSensor, POINTER),
    useSensor(TouchSensor, POINTER),
    useSensor(KeyboardSensor, KEYBOARD),
  );
  const [draggedUid, setDraggedUid] = useState<string>();
  const [target, setTarget] = useState<DropTarget>();
  const uids = fileList.map(({ uid }) => uid);
  // Becomes undefined if the dragged record leaves the list during the drag; the overlay is then
  // empty and externalTarget may show again.
  const dragged = fileList.find(({ uid }) => uid === draggedUid);
  const shownTarget = dragged ? target : externalTarget;

  // Clears the target at both ends of a drag, so that no indicator is left over for the next one.
  const setDragged = (uid: string | undefined) => {
    setDraggedUid(uid);
    setTarget(undefined);
    onDragStateChange?.(uid !== undefined);
  };
  const track = (event: DragMoveEvent) => setTarget(targetOf(event, uids));
  // Works out the target from the final event, not from the state, which setDragged has just asked
  // to clear. The caller therefore hears that the drag has ended before it gets the new list.
  // moveToTarget returns the same array when nothing moves, so comparing identity is enough to
  // skip onChange.
  const drop = (event: DragMoveEvent) => {
    setDragged(undefined);
    const final = targetOf(event, uids);
    const next = final ? moveToTarget(fileList, String(event.active.id), final) : fileList;
    if (next !== fileList) onChange?.(next);
  };

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={centreDistanceCollision}
      accessibility={ACCESSIBILITY}
      onDragStart={({ active }) => setDragged(String(active.id))}
      onDragMove={track}
      onDragOver={track}
      onDragEnd={drop}
      onDragCancel={() => setDragged(undefined)}
    >
      <SortableContext items={uids} strategy={horizontalListSortingStrategy}>
        {fileList.map((record, index) => (
          <SortableUploadItem
            key={record.uid}
            uid={record.uid}
            index={index}
            indicator={shownTarget?.uid === record.uid ? shownTarget.position : undefined}
          >
            {renderItem(record)}
          </SortableUploadItem>
        ))}
      </SortableContext>
      {createPortal(
        <DragOverlay dropAnimation={DROP_ANIMATION} className={`${block}--drag-overlay`}>
          {dragged && <div inert>{renderItem(dragged)}</div>}
        </DragOverlay>,
        getPopupContainer(),
      )}
    </DndContext>
  );
}

/**
 * Compares the dragged copy's present centre with that of the item under it: with centres at 160
 * and 150 the result is "after", and equal centres give "before". By keyboard, going from index 0
 * to index 2 gives "after", and the way back "before".
 */
function targetOf({ active, over, activatorEvent }: DragMoveEvent, uids: string[]): DropTarget | undefined {
  const rect = active.rect.current.translated ?? active.rect.current.initial;
  // An item over itself has no target, so letting go there leaves the order alone.
  if (!over || !rect || over.id === active.id) return undefined;
  const uid = String(over.id);
  // The keyboard puts the item exactly on the other one, so there the direction decides the side.
  const isAfter =
    activatorEvent instanceof KeyboardEvent
      ? uids.indexOf(String(active.id)) < uids.indexOf(uid)
      : centreOf(rect).x > centreOf(over.rect).x;
  return { uid, position: isAfter ? 'after' : 'before' };
}

interface SortableUploadItemProps {
  uid: string;
  index: number;
  indicator: InsertPosition | undefined;
  children: ReactNode;
}

/**
 * The outer div is the node dnd-kit measures and the one that carries the indicator; the inner one
 * starts the drag. The transform that useSortable offers is not applied, which is what keeps the
 * items in place.
 */
function SortableUploadItem({ uid, index, indicator, children }: SortableUploadItemProps) {
  const block = useBlockClass('upload-file-list');
  const { attributes, listeners, isDragging, isSorting, setNodeRef, setActivatorNodeRef } = useSortable({
    id: uid,
    attributes: { role: 'group' },
  });
  // Keeps a press on an element marked data-drag-ignore, such as the remove button, from starting
  // a drag. The listeners are keyed by React's handler names.
  const unlessIgnored = (name: string) => (event: SyntheticEvent) => {
    if (!(event.target as Element).closest('[data-drag-ignore]')) listeners?.[name]?.(event);
  };
  // The two wrapped handlers must follow the spread, or the unfiltered ones would win.
  const handlers = {
    ...listeners,
    onMouseDown: unlessIgnored('onMouseDown'),
    onTouchStart: unlessIgnored('onTouchStart'),
  };
  return (
    <div
      ref={setNodeRef}
      data-uploader-uid={uid}
      style={{ '--index': index } as CSSProperties}
      className={classNames(
        `${block}--wrapper`,
        isSorting && `${block}--sorting`,
        indicator && `${block}--indicator-${indicator}`,
      )}
    >
      <div
        ref={setActivatorNodeRef}
        {...attributes}
        {...handlers}
        className={classNames(`${block}--item`, isDragging && `${block}--dragging`)}
      >
        {children}
      </div>
    </div>
  );
}
