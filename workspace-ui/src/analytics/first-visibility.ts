const STYLE_ATTRIBUTES = ['class', 'style', 'hidden'];
const STYLE_EVENTS = ['transitionstart', 'transitionend', 'animationstart', 'animationend'];

/** Calls back once, when the element first becomes visible. Returns a function that stops observing. */
export function observeFirstVisibility(element: Element, onVisible: () => void): () => void {
  const page = element.ownerDocument;
  const view = page.defaultView;
  if (!view?.IntersectionObserver) return () => {};
  const lineage = ancestorsAndSelf(element);
  const listening = new view.AbortController();
  let isInView = false;

  const check = () => {
    if (!isInView || page.hidden || !isDrawn(element, lineage)) return;
    stop();
    onVisible();
  };
  const sight = new view.IntersectionObserver(
    (reports) => {
      const { isIntersecting, intersectionRect } = reports.at(-1)!;
      isInView = isIntersecting && intersectionRect.width > 0 && intersectionRect.height > 0;
      check();
    },
    { threshold: [0, Number.EPSILON] },
  );
  // A style change alone doesn't trigger the observer, so observe the element again.
  const lookAgain = () => {
    isInView = false;
    sight.disconnect();
    sight.observe(element);
  };
  const styles = new view.MutationObserver(lookAgain);
  const stop = () => {
    listening.abort();
    sight.disconnect();
    styles.disconnect();
  };

  sight.observe(element);
  page.addEventListener('visibilitychange', check, { signal: listening.signal });
  for (const node of lineage) {
    styles.observe(node, { attributes: true, attributeFilter: STYLE_ATTRIBUTES });
    for (const type of STYLE_EVENTS) {
      const listener = (event: Event) => event.target === node && lookAgain();
      node.addEventListener(type, listener, { signal: listening.signal });
    }
  }
  return stop;
}

function ancestorsAndSelf(element: Element): Element[] {
  const lineage: Element[] = [];
  for (let node: Element | null = element; node; node = node.parentElement) lineage.push(node);
  return lineage;
}

function isDrawn(element: Element, lineage: readonly Element[]): boolean {
  if (!element.isConnected || element.getClientRects().length === 0) return false;
  if (['hidden', 'collapse'].includes(getComputedStyle(element).visibility)) return false;
  return lineage.every((node) => {
    const { display, opacity } = getComputedStyle(node);
    return !node.hasAttribute('hidden') && display !== 'none' && opacity !== '0';
  });
}
