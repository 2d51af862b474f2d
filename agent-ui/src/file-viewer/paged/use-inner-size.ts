import { useLayoutEffect, useState } from 'react';
import { innerSize, type Size } from './fit-scale';

/** Follows the size of an element's content box. While the element is hidden, the last size stays. */
export function useInnerSize(element: HTMLElement | null): Size | undefined {
  const [size, setSize] = useState<Size>();
  useLayoutEffect(() => {
    if (!element) return;
    const measure = () => {
      const next = innerSize(element);
      if (next.width <= 0) return;
      setSize((last) => (last?.width === next.width && last.height === next.height ? last : next));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return size;
}
