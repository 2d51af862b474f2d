import type { VirtualItem, Virtualizer } from '@tanstack/react-virtual';
import type { KeyIndex } from '../list-keys';
import type { Insets, ListKey, ScrollActivity, ScrollLocation, ViewportSnapshot } from '../scroll-types';
import { type ScrollMetrics, scrollMetrics } from './scroll-geometry';

export type ListVirtualizer = Virtualizer<HTMLElement, HTMLElement>;

/** The engine's input from the latest render. */
export interface ListSettings {
  keys: KeyIndex;
  insets: Insets;
  active: boolean;
  atEndThreshold: number;
}

/** Measures where the reader is. */
export class ListViewport {
  scroller: HTMLElement | null = null;
  readonly rows = new Map<ListKey, HTMLElement>();

  constructor(
    readonly virtualizer: ListVirtualizer,
    public settings: ListSettings,
  ) {}

  get metrics(): ScrollMetrics {
    return scrollMetrics(this.scroller);
  }

  get isAtEnd(): boolean {
    return this.metrics.distanceFromEnd <= this.settings.atEndThreshold;
  }

  readonly registerRow = (key: ListKey, element: HTMLElement): (() => void) => {
    this.rows.set(key, element);
    this.virtualizer.measureElement(element);
    return () => {
      if (this.rows.get(key) === element) this.rows.delete(key);
      this.virtualizer.measureElement(null);
    };
  };

  measureRows(): void {
    if (!this.metrics.height) return;
    const sizes = [...this.rows].map(
      ([key, row]) => [this.settings.keys.indexOf(key), row.offsetHeight] as const,
    );
    for (const [index, size] of sizes) this.virtualizer.resizeItem(index, size);
  }

  location(activity: ScrollActivity): ScrollLocation {
    const { offset, distanceFromEnd, height } = this.metrics;
    const { start, end } = this.settings.insets;
    const visible = this.#visibleItems();
    return {
      scrollOffset: offset,
      distanceFromEnd,
      isAtEnd: this.isAtEnd,
      firstVisibleIndex: visible[0]?.index,
      lastVisibleIndex: visible.at(-1)?.index,
      isScrolling: this.virtualizer.isScrolling,
      viewportStartInset: start,
      viewportEndInset: end,
      effectiveViewportHeight: Math.max(height - start - end, 0),
      activity,
    };
  }

  snapshot(): ViewportSnapshot | undefined {
    const [first] = this.#visibleItems();
    if (!first || !this.scroller) return undefined;
    const { offset, distanceFromEnd } = this.metrics;
    const row = this.rows.get(first.key)?.getBoundingClientRect();
    const top = row
      ? row.top - this.scroller.getBoundingClientRect().top - this.scroller.clientTop
      : first.start - offset;
    return {
      itemKey: first.key,
      itemIndex: first.index,
      viewportOffset: top - this.settings.insets.start,
      atEnd: this.isAtEnd,
      scrollOffset: offset,
      distanceFromEnd,
    };
  }

  #visibleItems(): VirtualItem[] {
    const { offset, height } = this.metrics;
    const { start, end } = this.settings.insets;
    const bottom = offset + Math.max(height - end, 0);
    return height
      ? this.virtualizer
          .getVirtualItems()
          .filter((item) => item.end > offset + start + 1 && item.start < bottom - 1)
      : [];
  }
}
