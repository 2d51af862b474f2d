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
