/** Returns the anchor of a text file's line. Lines are counted from 1. */
export const lineAnchor = (line: number): string => `line=${line}`;

export const lineOfAnchor = (anchor: string): number | undefined => {
  const line = /^line=(\d+)$/.exec(anchor)?.[1];
  return line === undefined ? undefined : Number(line);
};

/** Whether the file's preview has no place for most of its lines, such as those of a page's markup. */
export const hasLinesInSourceOnly = (fileName: string): boolean => /\.(?:html?|jsonl?)$/i.test(fileName);

/** Returns the element that shows the line, or its surroundings while these have no rows yet. */
export function findLine(layer: Element, line: number, source: string | undefined): Element | undefined {
  // Rows outside a group are those of a formatted text, which has other lines than the file.
  const row = layer.querySelector(`[data-first-line] [data-line="${line}"]`);
  if (row) return row;
  const group = [...layer.querySelectorAll<HTMLElement>('[data-first-line]')].find(
    ({ dataset }) => Number(dataset.firstLine) <= line && line <= Number(dataset.lastLine),
  );
  const markdown = layer.querySelector('[data-markdown-root]:not([aria-busy])');
  return group ?? (markdown && source !== undefined ? findRenderedLine(markdown, source, line) : undefined);
}

/** Rendered markdown has no rows, so the line is found by its longest run of words without mark-up. */
function findRenderedLine(root: Element, source: string, line: number): Element | undefined {
  const lines = source.split('\n');
  const words = plainWords(lines[line - 1] ?? '');
  if (!words) return undefined;
  const earlier = countOf(words, lines.slice(0, line - 1).join('\n'));
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let found: Element | undefined;
  for (let seen = 0; seen <= earlier && texts.nextNode(); ) {
    const count = countOf(words, texts.currentNode.textContent ?? '');
    if (count > 0) found = texts.currentNode.parentElement ?? undefined;
    seen += count;
  }
  return found;
}

function plainWords(line: string): string {
  const text = line.replace(/\]\([^)]*\)/g, ']').replace(/^[\s>]*(?:(?:[-+*]|\d+[.)])\s+)?/, '');
  const runs = text.split(/[*_`~[\]<>#|\\!&]+/).map((run) => run.trim());
  return runs.reduce((longest, run) => (run.length > longest.length ? run : longest), '');
}

const countOf = (words: string, text: string) => text.split(words).length - 1;
