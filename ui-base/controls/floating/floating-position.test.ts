/*
 * Checks `computeFloatingPosition` with a 20-pixel anchor in a 400 by 300 window: sides,
 * alignment, flipping and the margin to the window's edge.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type Alignment, computeFloatingPosition, type Placement } from './floating-position';

beforeEach(() => {
  vi.stubGlobal('innerWidth', 400);
  vi.stubGlobal('innerHeight', 300);
});

const square = (left: number, top: number, size = 20) => ({
  left,
  top,
  right: left + size,
  bottom: top + size,
});

// The anchor is given as left, top, but the result as top, left, side. In the fourth row the right
// side would need 390 + 6 + 100 + 8 = 504 pixels of 400, so the surface flips to left 370 - 100 -
// 6 = 264.
test.each<[string, [number, number], Placement, Alignment, [number, number, Placement]]>([
  ['level with the top of its anchor', [200, 100], 'right', 'start', [100, 226, 'right']],
  ['on the side that was asked for', [200, 100], 'bottom', 'start', [126, 200, 'bottom']],
  ['at the end of its edge', [200, 100], 'top', 'end', [54, 120, 'top']],
  ['on the other side where there is no room', [370, 100], 'right', 'center', [90, 264, 'left']],
  ['inside the window above the corner', [0, 0], 'top', 'center', [26, 8, 'bottom']],
])('a surface stands %s', (_, [left, top], placement, alignment, expected) => {
  const position = computeFloatingPosition(
    square(left, top),
    { width: 100, height: 40 },
    placement,
    alignment,
  );
  expect([position.top, position.left, position.placement]).toEqual(expected);
});

test('a surface that fits on neither side keeps its side, and the window around it', () => {
  // Both sides lack 124 pixels, so `right` stays. Its left of 216 is then pulled back to 400 - 300
  // - 8 = 92, over the anchor.
  const position = computeFloatingPosition(square(190, 100), { width: 300, height: 40 }, 'right');
  expect(position).toEqual({ top: 90, left: 92, placement: 'right' });
});
