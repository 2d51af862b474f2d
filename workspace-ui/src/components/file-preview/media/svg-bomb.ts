/** A large map has this many shapes. The browser draws them in a few seconds. */
const MAX_DRAWN = 2_000_000;

/** Whether an image is an SVG whose elements repeat each other, so that a few lines draw billions of shapes. */
export async function isSvgBomb(image: Blob): Promise<boolean> {
  if (!/^\s*</.test(await image.slice(0, 64).text())) return false;
  const source = await image.text();
  if (!/<(?:\w+:)?use\b/.test(source)) return false;
  try {
    const { documentElement } = new DOMParser().parseFromString(source, 'image/svg+xml');
    return countDrawn(documentElement, new Map()) > MAX_DRAWN;
  } catch {
    // Nested too deeply to count, and to draw.
    return true;
  }
}

function countDrawn(element: Element, counts: Map<Element, number>): number {
  const known = counts.get(element);
  if (known !== undefined) return known;
  // An element that refers to itself isn't drawn again.
  counts.set(element, 0);
  let drawn = 1;
  for (const child of element.children) drawn += countDrawn(child, counts);
  const target = element.localName === 'use' && referenceOf(element);
  if (target) drawn += countDrawn(target, counts);
  counts.set(element, drawn);
  return drawn;
}

function referenceOf(element: Element): Element | null {
  const href = element.getAttribute('href') ?? element.getAttribute('xlink:href') ?? '';
  return href.startsWith('#') ? element.ownerDocument.getElementById(href.slice(1)) : null;
}
