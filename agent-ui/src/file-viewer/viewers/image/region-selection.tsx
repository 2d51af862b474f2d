/*
 * Lets the user draw rectangles over a picture and keeps the list of them. A pointer press starts
 * a draft, moves stretch it, and the release turns it into a region or drops it if it is too
 * small. Positions are held as fractions of the picture, so regions still fit after a resize. Each
 * change of the list goes to `onChange` together with the picture's current place on screen.
 */
import { type PointerEvent, useState } from 'react';
import type { SelectionRect } from '../../viewer-selection';
import {
  isLargeEnough,
  type PictureSize,
  type Point,
  pictureBox,
  pointIn,
  type RectRegion,
  regionBetween,
} from './image-regions';
import { RegionShape } from './region-shape';

interface RegionSelectionProps {
  block: string;
  picture: PictureSize;
  /** `box` is where the picture is on screen. */
  onChange(regions: RectRegion[], box: SelectionRect): void;
}

/** A layer over the picture: dragging adds a rectangle, and a click on one removes it. */
export function RegionSelection({ block, picture, onChange }: RegionSelectionProps) {
  const [regions, setRegions] = useState<RectRegion[]>([]);
  const [drag, setDrag] = useState<{ start: Point; end: Point }>();
  // Measured anew on each call, because scrolling or resizing moves the layer. A 200 by 100
  // picture in a 400 by 400 layer fills 400 by 200, starting 100 below the layer's top.
  const boxOf = (layer: Element) => pictureBox(layer.getBoundingClientRect(), picture);
  const pointOf = (event: PointerEvent) => pointIn(boxOf(event.currentTarget), event.clientX, event.clientY);

  // Passes `next` on directly, since `regions` keeps its old value until the next render.
  function change(next: RectRegion[], layer: Element): void {
    setRegions(next);
    onChange(next, boxOf(layer));
  }

  function startDrag(event: PointerEvent): void {
    const point = pointOf(event);
    if (!point || event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    // With the pointer captured, moves and the release still arrive here when the pointer leaves
    // the layer.
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ start: point, end: point });
  }

  function continueDrag(event: PointerEvent): void {
    // Outside the picture there is no point, so the draft keeps its last end inside.
    const end = drag && pointOf(event);
    if (end) setDrag({ start: drag.start, end });
  }

  function finishDrag(event: PointerEvent): void {
    if (!drag) return;
    event.stopPropagation();
    setDrag(undefined);
    // A release outside the picture also falls back to that last end.
    const region = regionBetween(drag.start, pointOf(event) ?? drag.end);
    if (isLargeEnough(region)) change([...regions, region], event.currentTarget);
  }

  return (
    <svg
      className={`${block}__selection-overlay`}
      viewBox={`0 0 ${picture.width} ${picture.height}`}
      aria-hidden="true"
      data-selection-overlay=""
      onPointerDown={startDrag}
      onPointerMove={continueDrag}
      onPointerUp={finishDrag}
      onPointerCancel={() => setDrag(undefined)}
    >
      {regions.map((region, index) => (
        <RegionShape
          key={JSON.stringify(region)}
          className={`${block}__selection-region`}
          data-selection-region={index}
          region={region}
          picture={picture}
          onPointerDown={(event) => event.stopPropagation()}
          onClick={(event) => change(regions.toSpliced(index, 1), event.currentTarget.ownerSVGElement!)}
        />
      ))}
      {drag && (
        <RegionShape
          className={`${block}__selection-region is-draft`}
          region={regionBetween(drag.start, drag.end)}
          picture={picture}
          strokeDasharray="4 3"
        />
      )}
    </svg>
  );
}
