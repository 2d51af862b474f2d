import type { UiLocale } from '@ui-base/language/ui-language';
import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { browserLayout, type Size } from './browser-layout';

/** Measures the browser, and keeps the user's width and height of the tree apart for the two layouts. */
export function useBrowserLayout(locale: UiLocale) {
  const rootRef = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  const [chosen, setChosen] = useState<Partial<Size>>({});

  useLayoutEffect(() => {
    const measure = (box: Size) => {
      const next = { width: Math.round(box.width), height: Math.floor(box.height) };
      // A hidden page has no size. Its layout stays, so nothing jumps when it shows again.
      if (next.width === 0) return;
      setSize((known) => (known.width === next.width && known.height === next.height ? known : next));
    };
    const root = rootRef.current!;
    measure(root.getBoundingClientRect());
    const observer = new ResizeObserver(([entry]) => entry && measure(entry.contentRect));
    observer.observe(root);
    return () => observer.disconnect();
  }, []);

  const { stacked, treeWidth, divider } = browserLayout(size, chosen, locale);
  const layoutStyle = {
    '--kx-file-browser-tree-width': `${treeWidth}px`,
    '--kx-ui-file-browser-tree-height': stacked && divider ? `${divider.value}px` : undefined,
  } as CSSProperties;
  const resize = (value: number) => setChosen({ ...chosen, [stacked ? 'height' : 'width']: value });
  return { rootRef, stacked, divider, layoutStyle, resize };
}
