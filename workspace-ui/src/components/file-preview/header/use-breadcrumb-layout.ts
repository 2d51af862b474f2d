/*
 * Connects the pure layout calculation to the DOM. After a render it measures the row and the
 * hidden copy, computes the layout, stores it in state and leaves it in the shared cache for the
 * next file. A resize observer repeats this until the inputs change or the component unmounts.
 */
import { useContext, useLayoutEffect, useRef, useState } from 'react';
import { type BreadcrumbCacheEntry, PreviewBreadcrumbCacheContext } from '../model/preview-host-context';
import { type BreadcrumbMeasures, layoutBreadcrumb, NOTHING_HIDDEN } from './layout-breadcrumb';

interface BreadcrumbLayoutOptions {
  /** The URI of the last directory. */
  parent?: string;
  title: string;
  hidden: boolean;
  sibling?: BreadcrumbCacheEntry;
}

/** Measures the breadcrumb's hidden copy against the room in its row, and again whenever either changes. */
export function useBreadcrumbLayout({ parent, title, hidden, sibling }: BreadcrumbLayoutOptions) {
  const cache = useContext(PreviewBreadcrumbCacheContext);
  const breadcrumbRef = useRef<HTMLDivElement>(null);
  const copyRef = useRef<HTMLDivElement>(null);
  // Starting from the sibling's layout makes the first render match the previous file.
  const [layout, setLayout] = useState(sibling?.layout ?? NOTHING_HIDDEN);

  // A layout effect runs before the browser paints, so the unfolded path doesn't flash up.
  useLayoutEffect(() => {
    const breadcrumb = breadcrumbRef.current;
    const copy = copyRef.current;
    const row = breadcrumb?.parentElement;
    // Nothing is measured or cached while the path is hidden; the effect runs again once that
    // changes.
    if (hidden || !breadcrumb || !copy || !row) return;
    const update = () => {
      const measures = measure(row, breadcrumb, copy);
      const next = layoutBreadcrumb(measures, sibling);
      // Keeping the old object for an equal result lets React skip the render.
      setLayout((last) => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
      // Assigns a new entry instead of changing the old one, which may still serve as the sibling.
      if (cache && parent) cache.current = { parent, title, headerWidth: measures.header, layout: next };
    };
    update();
    const observer = new ResizeObserver(update);
    for (const element of [row, copy, ...row.children]) observer.observe(element);
    return () => observer.disconnect();
  }, [cache, parent, title, hidden, sibling]);

  return { layout, breadcrumbRef, copyRef };
}

function measure(row: HTMLElement, breadcrumb: Element, copy: Element): BreadcrumbMeasures {
  // A column gap of "normal" parses to NaN and counts as 0.
  const gap = Number.parseFloat(getComputedStyle(row).columnGap) || 0;
  // Each neighbour costs its width plus one gap: a row of 700 with a 24 wide button and a gap of 8
  // leaves 668.
  const taken = [...row.children]
    .filter((child) => child !== breadcrumb)
    .reduce((sum, child) => sum + widthOf(child) + gap, 0);
  const available = Math.max(0, row.clientWidth - taken);
  return {
    parts: [...copy.children].slice(0, -1).map((part) => ({
      label: widthOf(part.firstElementChild),
      separator: widthOf(part.lastElementChild),
    })),
    title: widthOf(copy.lastElementChild),
    available,
    header: row.parentElement?.clientWidth ?? available,
  };
}

const widthOf = (element: Element | null) => element?.getBoundingClientRect().width ?? 0;
