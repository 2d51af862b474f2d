const PREFIX = '--kx-ui-color-';

/**
 * Copies the theme variables from an anchor to its portalled surface and keeps them in sync. Returns a
 * cleanup function.
 */
export function syncColorVariables(anchor: Element, surface: HTMLElement): () => void {
  let copied: string[] = [];

  const clear = (names: readonly string[]) => {
    for (const name of names) surface.style.removeProperty(name);
  };

  const copy = () => {
    const computed = getComputedStyle(anchor);
    const names = Array.from(computed).filter((name) => name.startsWith(PREFIX));
    clear(copied.filter((name) => !names.includes(name)));
    for (const name of names) surface.style.setProperty(name, computed.getPropertyValue(name));
    copied = names;
  };

  const observer = new MutationObserver(copy);
  for (let element: Element | null = anchor; element; element = element.parentElement) {
    observer.observe(element, { attributeFilter: ['class', 'style', 'data-theme'] });
  }
  copy();
  return () => {
    observer.disconnect();
    clear(copied);
  };
}
