import type { DiffDocument, PatchSourceLine, Span } from './diff-document';
import { checkLimit } from './diff-limits';

/** Splits at line feeds only: a carriage return may be part of what the patch changes. */
export function splitSourceLines(text: string): PatchSourceLine[] {
  const lines: PatchSourceLine[] = [];
  for (let start = 0; start < text.length; ) {
    const feed = text.indexOf('\n', start);
    const end = feed < 0 ? text.length : feed;
    const fullEnd = feed < 0 ? end : end + 1;
    const number = lines.length + 1;
    checkLimit('physicalLines', number);
    checkLimit('displayLineUnits', end - start);
    lines.push({ start, end, fullEnd, text: text.slice(start, end), number });
    start = fullEnd;
  }
  return lines;
}

/** Returns the index of the line that contains `offset`. */
export function sourceLineIndexAt(lines: readonly PatchSourceLine[], offset: number): number {
  let low = 0;
  let high = lines.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (lines[middle]!.start <= offset) low = middle;
    else high = middle - 1;
  }
  return low;
}

export function sourceLinesInSpan({ sourceLines }: DiffDocument, { start, end }: Span): PatchSourceLine[] {
  return sourceLines.slice(
    sourceLineIndexAt(sourceLines, start),
    sourceLineIndexAt(sourceLines, end - 1) + 1,
  );
}

export const spanOfLines = (lines: readonly PatchSourceLine[]): Span => ({
  start: lines[0]!.start,
  end: lines.at(-1)!.fullEnd,
});

/**
 * Makes control characters visible, and also the marks that reorder text and could disguise a change.
 * Every position is kept, because edits, hits and selections are offsets into the original text.
 */
export function displayLineText(text: string): string {
  return text
    .replace(/\r$/, ' ')
    .replace(/[\0-\x08\x0a-\x1f]/g, (control) => String.fromCharCode(0x2400 + control.charCodeAt(0)))
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, '\ufffd');
}
