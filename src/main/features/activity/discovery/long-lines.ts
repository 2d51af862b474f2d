import { parseJson } from '@shared/untyped-input';
import type { ReadBytes } from './bounded-log';

/** Random access to the bytes of a log. */
export interface LogBytes {
  size: number;
  read: ReadBytes;
  close?(): void;
}

/** Longer lines are shortened: they usually hold a screenshot or a pasted file. The remote script does the same. */
const LONG_LINE_BYTES = 500_000;
/** Parsing a longer line could exceed the memory of a worker thread. */
const MAX_PARSED_BYTES = 50_000_000;
/** The lengths of what is kept of the beginning and of the end of a long string. */
const KEPT_CHARS = 25_000;
const PROBE_BYTES = 16_000;
const STEP_BYTES = 1_000_000;
const LINE_FEED = 0x0a;

/** Leaves out the middle of long strings in long lines, so that the words beside them can be read. */
export function shortenLongLines(log: LogBytes): LogBytes {
  const parts: LogBytes[] = [];
  let end = 0;
  for (const line of longLines(log)) {
    const short = shortenStrings(log.read(line.start, line.end));
    if (!short) continue;
    parts.push(partOf(log, end, line.start), bytesInMemory(short));
    end = line.end;
  }
  return parts.length > 0 ? joinedBytes([...parts, partOf(log, end, log.size)]) : log;
}

export function bytesInMemory(bytes: Uint8Array): LogBytes {
  const buffer = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  return { size: buffer.length, read: (start, end) => buffer.subarray(start, end) };
}

export function joinedBytes(parts: readonly LogBytes[]): LogBytes {
  if (parts.length === 1) return parts[0]!;
  return {
    size: parts.reduce((sum, { size }) => sum + size, 0),
    read(start, end) {
      const pieces: Buffer[] = [];
      let offset = 0;
      for (const { size, read } of parts) {
        const [from, to] = [Math.max(start - offset, 0), Math.min(end - offset, size)];
        if (from < to) pieces.push(read(from, to));
        offset += size;
      }
      return Buffer.concat(pieces);
    },
  };
}

function partOf({ read }: LogBytes, first: number, last: number): LogBytes {
  return { size: last - first, read: (start, end) => read(first + start, first + end) };
}

/** Looks for a line break once per `LONG_LINE_BYTES`, because reading all of a log would take much longer. */
function* longLines({ size, read }: LogBytes): Generator<{ start: number; end: number }> {
  const lastLineStart = (from: number, to: number) => {
    const lineFeed = read(from, to).lastIndexOf(LINE_FEED);
    return lineFeed < 0 ? undefined : from + lineFeed + 1;
  };
  let start = 0;
  while (start + LONG_LINE_BYTES < size) {
    const limit = start + LONG_LINE_BYTES;
    const next = lastLineStart(limit - PROBE_BYTES, limit) ?? lastLineStart(start, limit);
    if (next === undefined) {
      const end = endOfLine(limit, size, read);
      if (end - start <= MAX_PARSED_BYTES) yield { start, end };
      start = end + 1;
    } else {
      start = next;
    }
  }
}

function endOfLine(place: number, size: number, read: ReadBytes): number {
  for (let start = place; start < size; start += STEP_BYTES) {
    const lineFeed = read(start, Math.min(start + STEP_BYTES, size)).indexOf(LINE_FEED);
    if (lineFeed >= 0) return start + lineFeed;
  }
  return size;
}

/** Returns undefined for a line without long strings. */
function shortenStrings(line: Buffer): Buffer | undefined {
  let isShorter = false;
  const shorten = (_name: string, value: unknown) => {
    if (typeof value !== 'string' || value.length <= 2 * KEPT_CHARS) return value;
    isShorter = true;
    const mark = `\n[… ${value.length - 2 * KEPT_CHARS} characters left out …]\n`;
    return value.slice(0, KEPT_CHARS) + mark + value.slice(-KEPT_CHARS);
  };
  const text = JSON.stringify(parseJson(line.toString()), shorten);
  return isShorter ? Buffer.from(text) : undefined;
}
