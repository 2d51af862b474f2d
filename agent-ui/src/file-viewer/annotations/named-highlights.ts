export interface NamedHighlight {
  name: string;
  ranges: Range[];
  /** CSS declarations. */
  style: string;
}

let painterCount = 0;

/** Highlight names are global to the page, so each painter includes its own number in them. */
export function nextPainterId(): number {
  painterCount += 1;
  return painterCount;
}

export function supportsHighlights(element: Element): boolean {
  return Boolean(element.ownerDocument.defaultView?.CSS?.highlights);
}

/** Paints over the text without changing its elements. Returns a function that removes the highlights. */
export function paintHighlights(
  root: Element,
  marker: 'data-annotation-overlay' | 'data-search-overlay',
  highlights: NamedHighlight[],
): () => void {
  const sheet = document.createElement('style');
  sheet.setAttribute(marker, 'true');
  sheet.textContent = highlights.map(({ name, style }) => `::highlight(${name}) { ${style} }`).join('\n');
  // The page's style sheets don't reach into a shadow root.
  const tree = root.getRootNode();
  (tree instanceof ShadowRoot ? tree : document.head).append(sheet);

  for (const { name, ranges } of highlights) {
    const highlight = new Highlight();
    for (const range of ranges) highlight.add(range);
    CSS.highlights.set(name, highlight);
  }
  return () => {
    sheet.remove();
    for (const { name } of highlights) CSS.highlights.delete(name);
  };
}
