const SKIPPED_TAGS = ['SCRIPT', 'STYLE', 'META', 'HEAD'];
const MAX_DEPTH = 4;

/** Scores the visible elements below the root: 1 for a child, half that for each level deeper. Stops at `threshold`. */
export function blankScreenScore(element: Element, depth: number, score: number, threshold: number): number {
  if (isSkipped(element, depth) || score >= threshold) return score;
  const { top, height } = element.getBoundingClientRect();
  const own = depth > 0 && top <= innerHeight && height > 0 ? 1 / 2 ** (depth - 1) : 0;
  return [...element.children].reduceRight(
    (sum, child) => blankScreenScore(child, depth + 1, sum, threshold),
    score + own,
  );
}

/** Writes the tree's tags, sizes, ids and classes, and none of its text. */
export function serializeDomForReport(element: Element, depth = 0, isRoot = true): string {
  if (isSkipped(element, depth)) return '';
  const { width, height, top } = element.getBoundingClientRect();
  const attributes = Object.entries({
    width,
    height,
    top,
    id: element.id,
    class: element.getAttribute('class') ?? '',
    ...(isRoot && { innerHeight, visibilityState: document.visibilityState }),
  }).map(([name, value]) => (value === '' ? '' : ` ${name}="${value}"`));
  const children = [...element.children].map((child) => serializeDomForReport(child, depth + 1, false));
  const tag = element.tagName.toLowerCase();
  return `<${tag}${attributes.join('')}>${children.join('')}</${tag}>`;
}

const isSkipped = (element: Element, depth: number) =>
  depth > MAX_DEPTH || SKIPPED_TAGS.includes(element.tagName);
