/*
 * Checks the default layout without chosen sizes: before measuring, on both sides of the stacking
 * limit, and without room for a divider.
 */
import { expect, test } from 'vitest';
import { browserLayout } from './browser-layout';

// 800 − 321 leaves 479, which caps the English default of 500. 401 − 241 leaves 160, no more than
// the minimum, so the divider is undefined.
test.each([
  [0, 0, 'en-US', false, { max: 520, value: 500 }],
  [800, 600, 'zh-CN', false, { max: 479, value: 352 }],
  [800, 600, 'en-US', false, { max: 479, value: 479 }],
  [521, 600, 'zh-CN', false, { max: 200, value: 200 }],
  [520, 600, 'zh-CN', true, { min: 160, max: 359, value: 240 }],
  [520, 401, 'zh-CN', true, undefined],
] as const)('%d × %d in %s', (width, height, locale, stacked, divider) => {
  expect(browserLayout({ width, height }, {}, locale)).toMatchObject({ stacked, divider });
});
