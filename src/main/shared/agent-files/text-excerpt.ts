/** The text without the block between "---" marks that may stand at its beginning. */
export function withoutFrontMatter(text: string): string {
  return text.replace(/^---[\s\S]*?---\s*/, '');
}

/** The beginning of a text, on one line. */
export function excerptOf(text: string, length: number): string {
  const beginning = text.replace(/\s+/g, ' ').trim().slice(0, length);
  // The cut may go through an emoji.
  return beginning.replace(/[\uD800-\uDBFF]$/, '');
}
