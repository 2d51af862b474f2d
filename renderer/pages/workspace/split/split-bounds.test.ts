import { expect, test } from 'vitest';
import { splitBounds } from './split-bounds';

test.each([
  ['a host that is not measured yet', 0, 300, 760],
  ['a wide host', 1400, 300, 760],
  ['a host that leaves the other pane its minimum', 1000, 300, 519],
  ['a compact host', 700, 245, 349],
])('%s', (_, hostWidth, lower, upper) => {
  expect(splitBounds({ minWidth: 300, maxWidth: 760, minFlexibleWidth: 480 }, hostWidth)).toEqual({
    lower,
    upper,
  });
});
