/*
 * Decides from measured widths which directories the breadcrumb shows. It first tries to reuse the
 * layout of a neighbouring file, then caps long labels, then folds directories one at a time, and
 * gives up the root last.
 */
import type { BreadcrumbCacheEntry, BreadcrumbLayout } from '../model/preview-host-context';

/** Natural widths in pixels. */
export interface BreadcrumbMeasures {
  parts: readonly { label: number; separator: number }[];
  title: number;
  available: number;
  header: number;
}

// The style sheet has the same widths.
const LABEL_CAP = 172;
const OVERFLOWING_LABEL_CAP = 160;
const MENU_WIDTH = 36;
const MIN_TITLE_WIDTH = 72;

export const NOTHING_HIDDEN: BreadcrumbLayout = { hiddenCount: 0, rootHidden: false, overflowing: false };

/** Folds directories into the menu, from the second one on, until the path fits. */
export function layoutBreadcrumb(
  measures: BreadcrumbMeasures,
  sibling?: BreadcrumbCacheEntry,
): BreadcrumbLayout {
  const { parts, title, available, header } = measures;
  // Reuse requires an unchanged header width. The title counts for at most 72 here: directories of
  // 402 and a title of 200 need 474, so they keep the layout at 482.
  if (sibling?.headerWidth === header) {
    const needed = directoriesWidth(measures, sibling.layout) + Math.min(title, MIN_TITLE_WIDTH);
    if (needed <= available) return sibling.layout;
  }

  const widthOf = (layout: BreadcrumbLayout) => directoriesWidth(measures, layout) + title;
  // A copy, because the loop below changes it and the shared constant must stay as it is.
  const layout = { ...NOTHING_HIDDEN, overflowing: widthOf(NOTHING_HIDDEN) > available };
  // Stops while the root is still visible, even if the path doesn't fit yet.
  while (widthOf(layout) > available && layout.hiddenCount < parts.length - 1) layout.hiddenCount += 1;

  const width = widthOf(layout);
  // The root is folded only if that saves room: a root of 20 with a separator of 10 is narrower
  // than the menu's 36 and stays.
  const rootHidden = width > available && parts.length > 0 && MENU_WIDTH + title < width;
  return rootHidden ? { ...layout, hiddenCount: parts.length, rootHidden } : layout;
}

/**
 * Index 0 is the root, which the count alone never hides.
 */
export const isSegmentHidden = ({ hiddenCount, rootHidden }: BreadcrumbLayout, index: number): boolean =>
  rootHidden || (index >= 1 && index <= hiddenCount);

function directoriesWidth({ parts }: BreadcrumbMeasures, layout: BreadcrumbLayout): number {
  const cap = layout.overflowing ? OVERFLOWING_LABEL_CAP : LABEL_CAP;
  return parts
    .filter((_, index) => !isSegmentHidden(layout, index))
    .reduce(
      (sum, part) => sum + Math.min(part.label, cap) + part.separator,
      layout.hiddenCount ? MENU_WIDTH : 0,
    );
}
