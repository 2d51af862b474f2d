import type { PartialLimit } from '@agent-ui/file-viewer/admission/preview-admission';
import { lineOffsets } from '@ui-base/text/split-lines';

interface TextHead {
  content: string;
  /** Absent if the first line alone is too long, and was cut. */
  lines?: number;
  isCut: boolean;
}

/** Returns as many whole lines as fit into the limits. */
export function headOfText(text: string, { lines = Infinity, bytes = Infinity }: PartialLimit): TextHead {
  const longestEnd = offsetOfByte(text, bytes);
  let count = 0;
  let end = 0;
  for (const offset of lineOffsets(text)) {
    if (count === lines || offset > longestEnd) break;
    count += 1;
    end = offset;
  }
  if (end === text.length) return { content: text, lines: count, isCut: false };
  return end > 0
    ? { content: copyOf(text.slice(0, end)), lines: count, isCut: true }
    : { content: copyOf(text.slice(0, longestEnd)), isCut: true };
}

/** Returns how many characters fit into the bytes. */
function offsetOfByte(text: string, bytes: number): number {
  const isShort = text.length * 3 <= bytes;
  return isShort ? text.length : new TextEncoder().encodeInto(text, new Uint8Array(bytes)).read;
}

/** A slice would keep the whole text in memory. */
const copyOf = (slice: string): string =>
  new TextDecoder('utf-8', { ignoreBOM: true }).decode(new TextEncoder().encode(slice));
