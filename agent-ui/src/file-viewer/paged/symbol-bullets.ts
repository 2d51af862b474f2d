/** The usual bullets by the letters in whose places the fonts Wingdings and Symbol have them. Few systems have these fonts. */
const BULLETS: Record<string, string> = {
  l: '●',
  n: '■',
  q: '❑',
  u: '◆',
  v: '❖',
  '§': '▪',
  '·': '•',
  Ø: '➢',
  ü: '✓',
};

/** Takes the letter itself, or the character from the private range in which Unicode keeps these fonts. */
export function readableBullet(symbol: string): string {
  const code = symbol.charCodeAt(0);
  return BULLETS[String.fromCharCode(code < 0xf000 ? code : code - 0xf000)] ?? symbol;
}
