export type Placement = 'top' | 'bottom' | 'left' | 'right';
/** Along the anchor's edge. Left and right of it, anything but `start` is centred. */
export type Alignment = 'start' | 'center' | 'end';

export interface FloatingPosition {
  top: number;
  left: number;
  /** The side in use, which may be opposite to the one asked for. */
  placement: Placement;
}

type Edges = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>;

const GAP = 6;
const MARGIN = 8;
const OPPOSITE = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;

/** Computes a surface's position beside its anchor, in viewport pixels. */
export function computeFloatingPosition(
  anchor: Edges,
  { width, height }: { width: number; height: number },
  placement: Placement,
  alignment: Alignment = 'center',
): FloatingPosition {
  const room = {
    top: anchor.top - height - GAP - MARGIN,
    bottom: innerHeight - MARGIN - anchor.bottom - height - GAP,
    left: anchor.left - width - GAP - MARGIN,
    right: innerWidth - MARGIN - anchor.right - width - GAP,
  };
  const opposite = OPPOSITE[placement];
  const side = room[placement] < 0 && room[opposite] >= 0 ? opposite : placement;
  const besideTop = alignment === 'start' ? anchor.top : (anchor.top + anchor.bottom - height) / 2;
  const top = {
    top: anchor.top - height - GAP,
    bottom: anchor.bottom + GAP,
    left: besideTop,
    right: besideTop,
  };
  const aligned = {
    start: anchor.left,
    center: (anchor.left + anchor.right - width) / 2,
    end: anchor.right - width,
  };
  const left = {
    top: aligned[alignment],
    bottom: aligned[alignment],
    left: anchor.left - width - GAP,
    right: anchor.right + GAP,
  };
  return {
    top: keepInside(top[side], height, innerHeight),
    left: keepInside(left[side], width, innerWidth),
    placement: side,
  };
}

const keepInside = (start: number, size: number, extent: number): number =>
  Math.min(Math.max(start, MARGIN), extent - size - MARGIN);
