/** Returns the width left for a path beside its siblings. */
export function availablePathWidth(element: Element): number {
  const row = element.closest('[data-reference-row]');
  // Inside a reference row the whole row sets the limit, however deeply the element is nested. The
  // result is clamped, as siblings can be wider than the row.
  if (row) return Math.max(0, roomInRow(row, element));
  const parent = element.parentElement;
  if (!parent) return element.clientWidth;
  const { display, flexDirection } = getComputedStyle(parent);
  // Matches `inline-flex` as well as `flex`. In other layouts siblings are taken to use no width.
  const isShared = display.endsWith('flex') && flexDirection === 'row';
  const others = isShared ? widthOfOthers(parent, element) : 0;
  return Math.max(0, parent.clientWidth - horizontalPadding(parent) - others);
}

/**
 * The tag contains the element, so it isn't counted among the row's others; its padding and other
 * children come off separately. A 300 px row with a 40 px sibling and an 8 px gap leaves 252; 12
 * px of tag padding, a 16 px icon and a 4 px gap leave 220.
 */
function roomInRow(row: Element, element: Element): number {
  const tag = element.closest('.kx-halvet-bot__reference-tag');
  const inRow = row.clientWidth - widthOfOthers(row, element);
  return tag ? inRow - horizontalPadding(tag) - widthOfOthers(tag, element) : inRow;
}

/** Sums the widths of the container's children that don't contain the element, plus a gap for each. */
function widthOfOthers(container: Element, element: Element): number {
  const others = [...container.children].filter((child) => !child.contains(element));
  const gap = pixels(getComputedStyle(container).columnGap);
  return others.reduce((sum, other) => sum + other.getBoundingClientRect().width + gap, 0);
}

function horizontalPadding(element: Element): number {
  const { paddingLeft, paddingRight } = getComputedStyle(element);
  return pixels(paddingLeft) + pixels(paddingRight);
}

/**
 * `columnGap` can be `normal`, which parses to NaN and must count as 0.
 */
const pixels = (value: string): number => Number.parseFloat(value) || 0;
