/*
 * Checks palette placement for three composer positions in a fixed window.
 */
import { expect, test } from 'vitest';
import { assistPlacement } from './assist-placement';

const WINDOW = { width: 1000, height: 800 };

// In the middle, 305 pixels remain on either side (1000 - 305 - 390), under the 334 that details
// need, hence "stack".
test.each([
  ['at the bottom right', 700, 600, { placement: 'above', side: 'left', bottom: 108, height: 420 }],
  ['at the top left', 100, 20, { placement: 'below', side: 'right', top: 168, height: 420 }],
  ['in the middle', 700, 305, { placement: 'above', side: 'stack', height: 640 }],
])('places the palette of a composer %s', (_, top, left, placement) => {
  expect(assistPlacement({ top, bottom: top + 60, left, width: 390 }, WINDOW)).toMatchObject(placement);
});
