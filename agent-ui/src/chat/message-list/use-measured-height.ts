import { useCallback, useState } from 'react';

/** Returns a ref, and the height of its element: undefined until it has been laid out, and kept while it is hidden. */
export function useMeasuredHeight() {
  const [height, setHeight] = useState<number>();
  const ref = useCallback((element: HTMLDivElement) => {
    const measure = () => element.getClientRects().length && setHeight(element.offsetHeight);
    const observer = new ResizeObserver(measure);
    observer.observe(element, { box: 'border-box' });
    measure();
    return () => {
      observer.disconnect();
      setHeight(undefined);
    };
  }, []);
  return [ref, height] as const;
}
