import { type ClientRect, type CollisionDetection, closestCenter } from '@dnd-kit/core';
import { arrayMove } from '@dnd-kit/sortable';

export type InsertPosition = 'before' | 'after' | 'over';

/** The item at which something would land, and on which side. "over" replaces the item. */
export interface DropTarget {
  uid: string;
  position: InsertPosition;
}

export const centreOf = ({ left, top, width, height }: ClientRect) => ({
  x: left + width / 2,
  y: top + height / 2,
});

/** Prefers the items that contain the centre of the dragged item, nearest first. */
export const centreDistanceCollision: CollisionDetection = (context) => {
  const { x, y } = centreOf(context.collisionRect);
  const candidates = context.droppableContainers.flatMap((droppableContainer) => {
    const rect = context.droppableRects.get(droppableContainer.id);
    if (!rect || x < rect.left || x > rect.right || y < rect.top || y > rect.bottom) return [];
    const centre = centreOf(rect);
    return {
      id: droppableContainer.id,
      data: { droppableContainer, value: Math.abs(centre.x - x) + Math.abs(centre.y - y) },
    };
  });
  return candidates.length ? candidates.sort((a, b) => a.data.value - b.data.value) : closestCenter(context);
};

/** Returns the list with `uid` moved to the target, or the same list when that changes nothing. */
export function moveToTarget<T extends { uid: string }>(list: T[], uid: string, target: DropTarget): T[] {
  const from = list.findIndex((item) => item.uid === uid);
  const over = list.findIndex((item) => item.uid === target.uid);
  if (from < 0 || over < 0) return list;
  const gap = target.position === 'after' ? over + 1 : over;
  const to = from < gap ? gap - 1 : gap;
  return to === from ? list : arrayMove(list, from, to);
}
