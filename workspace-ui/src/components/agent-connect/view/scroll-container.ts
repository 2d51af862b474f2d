const PROPERTY = '--kx-ui-agent-connect-scroll-height';
const CLIPPING_OVERFLOWS = ['auto', 'scroll', 'hidden', 'overlay'];

/** A ref callback that keeps the height of the nearest scrolling ancestor in a custom property of the element. */
export function trackScrollContainerHeight(element: HTMLElement | null) {
  const container = element && findScrollContainer(element);
  if (!element || !container) return;
  const measure = () => element.style.setProperty(PROPERTY, `${container.clientHeight}px`);
  measure();
  const observer = new ResizeObserver(measure);
  observer.observe(container);
  return () => {
    observer.disconnect();
    element.style.removeProperty(PROPERTY);
  };
}

export function findScrollContainer({ parentElement: parent }: HTMLElement): HTMLElement | undefined {
  if (!parent || parent === document.body) return undefined;
  return CLIPPING_OVERFLOWS.includes(getComputedStyle(parent).overflowY)
    ? parent
    : findScrollContainer(parent);
}
