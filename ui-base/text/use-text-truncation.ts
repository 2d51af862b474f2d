import { useLayoutEffect, useState } from 'react';

/** Reports whether the element that gets `ref` is too narrow for its text. */
export function useTextTruncation(text: unknown) {
  const [element, ref] = useState<HTMLElement | null>(null);
  const [truncated, setTruncated] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text can overflow without resizing the element
  useLayoutEffect(() => {
    if (!element) return;
    const measure = () => setTruncated(element.scrollWidth > element.clientWidth);
    const observer = new ResizeObserver(measure);
    for (const observed of [element, ...element.children]) observer.observe(observed);
    measure();
    return () => observer.disconnect();
  }, [element, text]);

  return { ref, truncated: element !== null && truncated };
}
