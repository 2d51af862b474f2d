const LINE_BREAK = /\r\n|\r|\n/;
const INDENTED_CODE = /^(?: {4}| {0,3}\t)/;
const LEADING_BLOCK = /^\uFEFF?---(?:\r\n|\r|\n)[\s\S]*?(?:\r\n|\r|\n)(?:---|\.\.\.)(?:\r\n|\r|\n|$)/;
const FENCE = /^ {0,3}(`{3,}|~{3,})(.*)$/s;

/** Whether a position lies in indented code, fenced code or front matter. Works by lines, without a parser. */
export function isInsideCode(text: string, position: number): boolean {
  if (INDENTED_CODE.test(lineBefore(text, position))) return true;
  const bodyStart = LEADING_BLOCK.exec(text)?.[0].length ?? 0;
  if (position < bodyStart) return true;

  let openFence: string | undefined;
  for (const line of text.slice(bodyStart, position).split(LINE_BREAK)) {
    const [, fence, rest = ''] = FENCE.exec(line) ?? [];
    if (!fence) continue;
    if (openFence) {
      if (fence.startsWith(openFence) && rest.trim() === '') openFence = undefined;
    } else if (!(fence.startsWith('`') && rest.includes('`'))) {
      openFence = fence;
    }
  }
  return openFence !== undefined;
}

/** Whether only blanks precede the position on its line. */
export const isAtLineStart = (text: string, position: number): boolean =>
  lineBefore(text, position).trim() === '';

function lineBefore(text: string, position: number): string {
  const before = text.slice(0, position);
  return before.slice(Math.max(before.lastIndexOf('\n'), before.lastIndexOf('\r')) + 1);
}
