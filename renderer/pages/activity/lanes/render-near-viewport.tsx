import { type ReactNode, startTransition, useEffect, useMemo, useRef, useState } from 'react';
import { LANES_SELECTOR } from './lane-stage';

interface RenderNearViewportProps {
  /** True for content on the first screen. */
  isInitiallyVisible: boolean;
  /** True for content that is never left out. */
  isKept: boolean;
  children: () => ReactNode;
}

// Estimated height of a turn; scroll anchoring absorbs the error.
const EXPECTED_HEIGHT_PX = 300;

/**
 * Renders its content only while within one screen of the viewport, and a placeholder of the same height
 * otherwise. Content that is kept renders once the first screen is shown, and then stays.
 */
export function RenderNearViewport({ isInitiallyVisible, isKept, children }: RenderNearViewportProps) {
  const ref = useRef<HTMLDivElement>(null);
  /** Null while the content is rendered. */
  const [placeholderHeight, setPlaceholderHeight] = useState(isInitiallyVisible ? null : EXPECTED_HEIGHT_PX);

  useEffect(() => {
    if (isKept) {
      startTransition(() => setPlaceholderHeight(null));
      return;
    }
    const element = ref.current!;
    const observer = new IntersectionObserver(
      (entries) => {
        const { isIntersecting, boundingClientRect } = entries.at(-1)!;
        const isPageHidden = boundingClientRect.width === 0;
        // Don't unmount content that has the keyboard focus.
        if (isPageHidden || element.contains(document.activeElement)) return;
        startTransition(() => setPlaceholderHeight(isIntersecting ? null : boundingClientRect.height));
      },
      { root: element.closest(LANES_SELECTOR), rootMargin: '100% 0px' },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [isKept]);

  // Memoised, because hundreds of placeholders re-render whenever the session reloads.
  const placeholder = useMemo(
    () => placeholderHeight !== null && <div ref={ref} style={{ height: placeholderHeight }} />,
    [placeholderHeight],
  );
  return placeholder || <div ref={ref}>{children()}</div>;
}
