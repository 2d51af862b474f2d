/*
 * Checks how a path is split into directories and a title, and how the breadcrumb folds at given
 * widths. The layout cases use plain numbers and need no DOM.
 */
import { expect, test } from 'vitest';
import { layoutBreadcrumb } from './layout-breadcrumb';
import { splitPath } from './path-segments';

// Only a path with a scheme is decoded, so "y%20" in a plain path stays as it is, and so does the
// stray percent sign in "100%.md".
test.each([
  ['halvet://a.md', [], 'halvet://a.md'],
  ['halvet://', [], 'halvet://'],
  ['halvet://resources/a%20b/100%.md', ['halvet://resources', 'a b'], '100%.md'],
  ['/x/y%20/z', ['/x', 'y%20'], 'z'],
  [' ', [], 'name.md'],
])('the path "%s"', (path, labels, title) => {
  const split = splitPath(path, 'name.md');
  expect([split.segments.map(({ label }) => label), split.title]).toEqual([labels, title]);
});

test('a directory opens by its URI as written', () => {
  expect(splitPath('halvet://resources/a%20b/c.md', '').segments[1]?.uri).toBe('halvet://resources/a%20b');
});

/**
 * The middle label is wider than both caps: it counts as 172, or as 160 once the path overflows.
 */
const parts = [100, 300, 100].map((label) => ({ label, separator: 10 }));
const measured = (available: number, title = 80) => ({ parts, title, available, header: 700 });

// Unfolded, the path needs 110 + 182 + 110 + 80 = 482. With two directories folded it needs 110 +
// 36 + 80 = 226, so at 225 the root goes too.
test.each([
  [482, { hiddenCount: 0, rootHidden: false, overflowing: false }],
  [481, { hiddenCount: 0, rootHidden: false, overflowing: true }],
  [400, { hiddenCount: 1, rootHidden: false, overflowing: true }],
  [226, { hiddenCount: 2, rootHidden: false, overflowing: true }],
  [225, { hiddenCount: 3, rootHidden: true, overflowing: true }],
])('folds for a width of %i', (available, layout) =>
  expect(layoutBreadcrumb(measured(available))).toEqual(layout),
);

test('a file with a longer name keeps the layout of its sibling, unless the header was resized', () => {
  const sibling = { parent: '', title: '', headerWidth: 700, layout: layoutBreadcrumb(measured(482)) };
  expect(layoutBreadcrumb(measured(482, 200), sibling).hiddenCount).toBe(0);
  expect(layoutBreadcrumb(measured(482, 200), { ...sibling, headerWidth: 900 }).hiddenCount).toBe(1);
});
