/*
 * Works out how many tags a select can show on one row. The hook measures the container and passes
 * the result to visibleTagCount, which does the arithmetic alone.
 */
import { type RefObject, useLayoutEffect, useState } from 'react';

export interface TagRoom {
  /** Pixels between the paddings. */
  width: number;
  tagWidth: number;
  gap: number;
  fontSize: number;
}

/** Returns how many tags fit, leaving room for the overflow counter when not all do. */
export function visibleTagCount(chosen: number, limit: number, room: TagRoom): number {
  const { width, tagWidth, gap, fontSize } = room;
  const counterWidth = Math.max(24, fontSize * (1 + String(chosen).length) * 0.7 + 8);
  const step = tagWidth + gap;
  // The last tag needs no gap after it, hence width + gap. A width of 200 with 64-pixel tags and a
  // gap of 4 fits floor(204 / 68) = 3.
  const fitting = Math.min(limit, chosen, Math.floor((width + gap) / step));
  if (fitting >= chosen) return fitting;
  // With 5 chosen at font size 12 the counter takes 24.8 pixels, so floor(175.2 / 68) leaves 2
  // tags.
  return Math.max(0, Math.min(fitting, Math.floor((width - counterWidth) / step)));
}

/** Returns how many tags fit in a container, updating when it is resized. */
export function useVisibleTagCount(
  container: RefObject<HTMLElement | null>,
  chosen: number,
  maxTagCount: number,
): number {
  const limit = Math.max(0, Math.floor(maxTagCount));
  const [room, setRoom] = useState<TagRoom>();
  const hasTags = chosen > 0;

  useLayoutEffect(() => {
    const element = container.current;
    if (!element || !hasTags) return;
    const measure = () => {
      // A hidden container has no width, so the last measurement is kept.
      if (element.clientWidth) setRoom(readRoom(element));
    };
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [container, hasTags]);

  // Until the first measurement the limit alone decides.
  return room ? visibleTagCount(chosen, limit, room) : limit;
}

function readRoom(element: HTMLElement): TagRoom {
  const style = getComputedStyle(element);
  const pixels = (value: string, fallback: number) => Number.parseFloat(value) || fallback;
  return {
    width: element.clientWidth - pixels(style.paddingInlineEnd, 0),
    tagWidth: pixels(style.getPropertyValue('--kx-ui-select-tag-min-width'), 64),
    gap: pixels(style.columnGap, 4),
    fontSize: pixels(style.fontSize, 12),
  };
}
