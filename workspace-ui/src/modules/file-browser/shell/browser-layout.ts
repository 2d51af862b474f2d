import type { UiLocale } from '@ui-base/language/ui-language';
import { clamp } from '@ui-base/numbers/clamp';

/** The range and the size of the tree column, in CSS pixels. */
export interface DividerRange {
  /** The direction of the separator itself: vertical between columns. */
  orientation: 'vertical' | 'horizontal';
  min: number;
  max: number;
  value: number;
}

export interface Size {
  width: number;
  height: number;
}

const MAX_STACKED_WIDTH = 520;
const DEFAULT_TREE_WIDTHS: Record<UiLocale, number> = { 'zh-CN': 352, 'en-US': 500 };
const MIN_TREE_WIDTH = 200;
const MAX_TREE_WIDTH = 520;
const MIN_TREE_HEIGHT = 160;
const DEFAULT_TREE_SHARE = 0.4;
// The preview's minimum size, plus the hairline.
const PREVIEW_WIDTH = 321;
const PREVIEW_HEIGHT = 241;

export const clampSize = (size: number, min: number, max: number): number =>
  clamp(Math.round(size), min, Math.max(min, max));

/** Lays the browser out for the measured size. `chosen` holds the sizes that the user has set. */
export function browserLayout({ width, height }: Size, chosen: Partial<Size>, locale: UiLocale) {
  const maxWidth =
    width > 0 ? clampSize(width - PREVIEW_WIDTH, MIN_TREE_WIDTH, MAX_TREE_WIDTH) : MAX_TREE_WIDTH;
  const columns: DividerRange = {
    orientation: 'vertical',
    min: MIN_TREE_WIDTH,
    max: maxWidth,
    value: clampSize(chosen.width ?? DEFAULT_TREE_WIDTHS[locale], MIN_TREE_WIDTH, maxWidth),
  };
  const maxHeight = height - PREVIEW_HEIGHT;
  const rows: DividerRange = {
    orientation: 'horizontal',
    min: MIN_TREE_HEIGHT,
    max: maxHeight,
    value: clampSize(chosen.height ?? height * DEFAULT_TREE_SHARE, MIN_TREE_HEIGHT, maxHeight),
  };
  const stacked = width > 0 && width <= MAX_STACKED_WIDTH;
  const stackedDivider = maxHeight > MIN_TREE_HEIGHT ? rows : undefined;
  return { stacked, treeWidth: columns.value, divider: stacked ? stackedDivider : columns };
}
