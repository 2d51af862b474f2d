/*
 * Frames the tree and, when a divider range is given, adds a separator that resizes it by pointer
 * or keyboard. The size is controlled: the separator reports a clamped size through onResize and
 * shows the new one once it comes back as range.value. The same code serves both layouts, as the
 * orientation picks the pointer axis and the arrow keys.
 */
import { type KeyboardEvent, type PointerEvent, type ReactNode, useRef } from 'react';
import { clampSize, type DividerRange } from './browser-layout';

export interface ResizableTreePaneProps {
  /** Absent when there is no room to resize. */
  divider?: DividerRange;
  resizeLabel: string;
  children: ReactNode;
  onResize(size: number): void;
}

const KEY_STEP = 16;

/** The frame of the tree column. It stays mounted across layouts, so the tree keeps its scroll position. */
export function ResizableTreePane({ divider, resizeLabel, children, onResize }: ResizableTreePaneProps) {
  return (
    <div className="kx-file-browser__tree">
      {children}
      {divider && <Resizer range={divider} label={resizeLabel} onResize={onResize} />}
    </div>
  );
}

function Resizer({
  range,
  label,
  onResize,
}: {
  range: DividerRange;
  label: string;
  onResize(size: number): void;
}) {
  const { orientation, min, max, value } = range;
  const isVertical = orientation === 'vertical';
  // The distance between the pointer and the size at the start of a drag. A ref is enough, since
  // nothing drawn depends on it.
  const dragOrigin = useRef(0);
  const positionOf = (event: PointerEvent) => (isVertical ? event.clientX : event.clientY);

  const startDrag = (event: PointerEvent) => {
    // Only the main button starts a drag.
    if (event.button !== 0) return;
    event.preventDefault();
    // With the capture, moves keep arriving when the pointer leaves the thin separator. The
    // browser releases it when the pointer goes up, so no handler is needed to end the drag.
    event.currentTarget.setPointerCapture(event.pointerId);
    // With a size of 300 grabbed at 310, the origin is 10. Moving to 350 then asks for 340, so the
    // edge doesn't jump to the pointer.
    dragOrigin.current = positionOf(event) - value;
  };
  const drag = (event: PointerEvent) => {
    // Without the capture this is mere hovering, not a drag.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    onResize(clampSize(positionOf(event) - dragOrigin.current, min, max));
  };
  const handleKey = (event: KeyboardEvent) => {
    // Only the arrows along the resize axis are listed. A step may leave the range: from 200 with
    // a minimum of 200, ArrowLeft gives 184, which the clamp below brings back to 200.
    const sizes: Record<string, number> = {
      [isVertical ? 'ArrowLeft' : 'ArrowUp']: value - KEY_STEP,
      [isVertical ? 'ArrowRight' : 'ArrowDown']: value + KEY_STEP,
      Home: min,
      End: max,
    };
    const size = sizes[event.key];
    // Other keys, Tab among them, pass through untouched.
    if (size === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    onResize(clampSize(size, min, max));
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be focused or dragged
    <span
      role="separator"
      tabIndex={0}
      className="kx-file-browser__resizer"
      aria-label={label}
      aria-orientation={orientation}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={value}
      onPointerDown={startDrag}
      onPointerMove={drag}
      onKeyDown={handleKey}
    />
  );
}
