/** ASCII punctuation except the hyphen, and the common full-width marks. */
const PUNCTUATION = /[!-,./:-@[-`{-~，。！？、：；（）【】《》“”‘’]/g;

/** Returns the anchor that a link uses for a heading with this text. */
export function headingSlug(text: string): string {
  return text
    .toLowerCase()
    .replace(PUNCTUATION, '')
    .replace(/[\s-]+/g, '-')
    .replace(/^-|-$/g, '');
}

/** The renderer puts spaces between Chinese and Latin words, which add hyphens to a heading's slug. */
export function isSameButForHyphens(a: string, b: string): boolean {
  return a.replaceAll('-', '') === b.replaceAll('-', '');
}
