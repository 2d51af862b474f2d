/** A text on the server. */
export interface HeldText {
  text: string;
  /** Whether it is only the beginning of the log's own text. */
  isCut: boolean;
}

/** Texts are compared in this form. */
export function comparable(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}

/** Some plug-ins send every message of a reply, others only the last one, and some parsers join them. */
export const paragraphsOf = (text: string): string[] =>
  text
    .trim()
    .split(/\n\s*\n/)
    .map(comparable);

/** Returns how much of a text's beginning these paragraphs make up, in order. Others may stand between them. */
export function heldLengthOf(own: string, held: readonly HeldText[]): number {
  let length = 0;
  for (const { text, isCut } of held) {
    const end = length + text.length;
    if (!own.startsWith(text, length)) continue;
    if (isCut || end === own.length) return own.length;
    if (own[end] === ' ') length = end + 1;
  }
  return length;
}

/** Returns what follows this much of a text's comparable form, or all of it unless that is a paragraph of its own. */
export function restAfter(text: string, length: number): string {
  const wordCount = comparable(text).slice(0, length).split(' ').length - 1;
  const word = /\S+/g;
  for (let count = 0; count < wordCount; count++) word.exec(text);
  return restOf(text, word.lastIndex);
}

/** Returns what follows the beginning of a reply, or all of it unless that is a paragraph of its own. */
export function restOf(text: string, sentLength: number): string {
  const rest = text.slice(sentLength);
  return /^[^\S\n]*\n/.test(rest) ? rest.trim() : text;
}

/** Plug-ins add notes to prompts, and older versions took more for the user's words. */
export function hasWordsOf(text: string, part: string): boolean {
  let place = 0;
  for (const [word] of part.matchAll(/[\p{L}\p{N}]+/gu)) {
    place = text.indexOf(word, place) + word.length;
    if (place < word.length) return false;
  }
  return true;
}
