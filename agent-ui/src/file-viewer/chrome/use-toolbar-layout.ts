import { type RefObject, useLayoutEffect, useState } from 'react';

type ToolbarLayout = 'centered' | 'split' | 'stacked';

/** Picks the arrangement that fits the toolbar's first three children: the start, centre and end groups. */
export function useToolbarLayout(toolbarRef: RefObject<HTMLElement | null>): ToolbarLayout {
  const [layout, setLayout] = useState<ToolbarLayout>('centered');
  useLayoutEffect(() => {
    const toolbar = toolbarRef.current;
    if (!toolbar) return;
    const groups = [...toolbar.children].slice(0, 3);
    let frame = 0;
    // A new layout resizes the observed toolbar, which must not happen inside the observer's callback.
    const observer = new ResizeObserver(() => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => setLayout(measureLayout(toolbar, groups)));
    });
    for (const element of [toolbar, ...groups]) observer.observe(element);
    setLayout(measureLayout(toolbar, groups));
    return () => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [toolbarRef]);
  return layout;
}

function measureLayout(toolbar: HTMLElement, groups: Element[]): ToolbarLayout {
  const style = getComputedStyle(toolbar);
  const pixels = (value: string) => Number.parseFloat(value) || 0;
  const available = toolbar.clientWidth - pixels(style.paddingLeft) - pixels(style.paddingRight);
  const gap = pixels(style.columnGap);
  const [start = 0, center = 0, end = 0] = groups.map((group) => group.scrollWidth);
  if (available >= center + 2 * Math.max(start, end) + 2 * gap) return 'centered';
  return available >= start + end + gap ? 'split' : 'stacked';
}
