/** Removes a leading front matter block between "---" marks. */
export function withoutFrontMatter(text: string): string {
  return text.replace(/^---[\s\S]*?---\s*/, '');
}

/** Returns the beginning of a text, on one line. */
export function excerptOf(text: string, length: number): string {
  const beginning = text.replace(/\s+/g, ' ').trim().slice(0, length);
  // Drop half a surrogate pair left by the cut.
  return beginning.replace(/[\uD800-\uDBFF]$/, '');
}
