export interface TaggedElement {
  start: number;
  end: number;
  openingTag: string;
  content: string;
}

/**
 * Yields the elements that begin with `opening` (a global pattern whose first group is the tag name), each up
 * to the nearest matching closing tag. Runs in one pass, since a log may have thousands of unclosed tags.
 */
export function* taggedElements(text: string, opening: RegExp): Generator<TaggedElement> {
  const unclosed = new Set<string>();
  let end = 0;
  for (const match of text.matchAll(opening)) {
    const name = match[1]!.toLowerCase();
    if (match.index < end || unclosed.has(name)) continue;
    const contentStart = match.index + match[0].length;
    const closing = new RegExp(`</${name}\\s*>`, 'gi');
    closing.lastIndex = contentStart;
    const closingTag = closing.exec(text);
    if (!closingTag) {
      unclosed.add(name);
      continue;
    }
    end = closing.lastIndex;
    yield {
      start: match.index,
      end,
      openingTag: match[0],
      content: text.slice(contentStart, closingTag.index),
    };
  }
}

export function replaceElements(
  text: string,
  opening: RegExp,
  replacement: string | ((openingTag: string) => string),
): string {
  let result = '';
  let kept = 0;
  for (const { start, end, openingTag } of taggedElements(text, opening)) {
    const replaced = typeof replacement === 'string' ? replacement : replacement(openingTag);
    result += text.slice(kept, start) + replaced;
    kept = end;
  }
  return result + text.slice(kept);
}
