const MARGIN = 12;
const GAP = 8;
const MIN_ROOM_ABOVE = 160;
const MIN_HEIGHT = 80;
const MIN_DETAIL_ROOM = 334;
const MAX_DETAIL_WIDTH = 400;
const DETAIL_SPACING = 14;
const MAX_HEIGHT = { left: 420, right: 420, stack: 640 };

/** Where the palette stands by the composer, and on which side its details have room. In pixels of the window. */
export function assistPlacement(
  anchor: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'width'>,
  viewport: { width: number; height: number },
) {
  const roomAbove = Math.max(0, anchor.top - MARGIN - GAP);
  const roomBelow = Math.max(0, viewport.height - anchor.bottom - MARGIN - GAP);
  const isAbove = roomAbove >= MIN_ROOM_ABOVE || roomAbove >= roomBelow;
  const width = Math.min(anchor.width, viewport.width - 2 * MARGIN);
  // Keep to the composer's own edge, even where that is closer to the window's than the margin.
  const left = Math.max(0, Math.min(anchor.left, viewport.width - width));
  const roomRight = viewport.width - left - width;
  const side = detailSide(left, roomRight);
  return {
    placement: isAbove ? 'above' : 'below',
    side,
    left,
    width,
    top: isAbove ? undefined : anchor.bottom + GAP,
    bottom: isAbove ? viewport.height - anchor.top + GAP : undefined,
    height: Math.min(Math.max(MIN_HEIGHT, isAbove ? roomAbove : roomBelow), MAX_HEIGHT[side]),
    detailWidth: Math.min(MAX_DETAIL_WIDTH, (side === 'left' ? left : roomRight) - DETAIL_SPACING),
  };
}

function detailSide(roomLeft: number, roomRight: number): keyof typeof MAX_HEIGHT {
  if (roomLeft >= MIN_DETAIL_ROOM) return 'left';
  return roomRight >= MIN_DETAIL_ROOM ? 'right' : 'stack';
}
