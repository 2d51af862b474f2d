/*
 * Connects the measured size and the user's stored sizes to browserLayout, and exposes the result
 * as CSS variables. The caller must attach rootRef to an element that exists on mount, because the
 * effect measures it once before paint and then observes it. A resize updates the state and the
 * storage together.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import { readStoredSize, storeSize } from '@ui-base/state/stored-size';
import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { browserLayout, type Size } from './browser-layout';

const STORAGE_KEYS = {
  width: 'quorindale.file-browser.tree-width.v1',
  height: 'quorindale.file-browser.tree-height.v1',
};

/** Measures the browser, and keeps the user's width and height of the tree apart for the two layouts. */
export function useBrowserLayout(locale: UiLocale) {
  const rootRef = useRef<HTMLDivElement>(null);
  // Zero means not measured yet, for which browserLayout assumes columns.
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  const [chosen, setChosen] = useState<Partial<Size>>(() => ({
    width: readStoredSize(STORAGE_KEYS.width),
    height: readStoredSize(STORAGE_KEYS.height),
  }));

  useLayoutEffect(() => {
    const measure = (box: Size) => {
      // The width is rounded before it meets the stacking limit: 520.4 becomes 520 and stacks,
      // 520.6 becomes 521 and doesn't.
      const next = { width: Math.round(box.width), height: Math.floor(box.height) };
      // A hidden page has no size. Its layout stays, so nothing jumps when it shows again.
      if (next.width === 0) return;
      // Returning the known object lets React skip the update when the rounded size is unchanged.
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
  // Changes only the side in use and leaves the other layout's size alone. A window that is too
  // small doesn't overwrite the choice: a width of 500 is drawn as 479 in a browser 800 wide, and
  // returns with more room.
  const resize = (value: number) => {
    const side = stacked ? 'height' : 'width';
    setChosen({ ...chosen, [side]: value });
    storeSize(STORAGE_KEYS[side], value);
  };
  return { rootRef, stacked, divider, layoutStyle, resize };
}
