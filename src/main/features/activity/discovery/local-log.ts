import { closeSync, fstatSync, readSync } from 'node:fs';
import { openRegularFileSync, readRegularFileSync } from '@desktop-kit/system/regular-file';
import { decompress } from 'fzstd';
import { cutLongLog, type IsPrompt, type LogLines } from './bounded-log';

/** Random access to the bytes of a log. */
interface LogBytes {
  size: number;
  read(start: number, end: number): Buffer;
}

/** In characters. */
const MAX_READ_BYTES = 4_000_000;
const HEAD_BYTES = MAX_READ_BYTES / 4;
const TAIL_BYTES = MAX_READ_BYTES / 2;
const STEP_BACK_BYTES = MAX_READ_BYTES / 4;

const MAX_BYTES_OF_A_CHARACTER = 3;
const LINE_FEED = 0x0a;

/** Reads a log, dropping the middle of a long one. Throws file system and zstd errors. */
export async function readBoundedSessionFileText(path: string, isPrompt: IsPrompt): Promise<string> {
  if (path.endsWith('.zstd'))
    return boundedText(bytesInMemory(decompress(readRegularFileSync(path))), isPrompt);
  const file = openRegularFileSync(path);
  try {
    return await boundedText(bytesOfFile(file), isPrompt);
  } finally {
    closeSync(file);
  }
}

async function boundedText({ size, read }: LogBytes, isPrompt: IsPrompt): Promise<string> {
  if (size <= MAX_READ_BYTES * MAX_BYTES_OF_A_CHARACTER) {
    const text = read(0, size).toString();
    if (text.length <= MAX_READ_BYTES) return text;
  }
  const head = read(0, HEAD_BYTES);
  const headEnd = head.lastIndexOf(LINE_FEED) + 1;
  const linesBefore = (place: number, byteCount: number): LogLines => {
    const start = Math.max(headEnd, place - byteCount);
    const bytes = read(start, place);
    // The head ends at a line break; any other offset may be in the middle of a line.
    const skipped = start === headEnd ? 0 : bytes.subarray(0, -1).indexOf(LINE_FEED) + 1;
    const isPartOfLine = start > headEnd && skipped === 0;
    return { text: isPartOfLine ? '' : bytes.toString('utf8', skipped), start: start + skipped };
  };
  return cutLongLog(
    {
      head: head.toString('utf8', 0, headEnd),
      headEnd,
      tail: linesBefore(size, TAIL_BYTES),
      readBefore: async (place) => linesBefore(place, STEP_BACK_BYTES),
    },
    isPrompt,
  );
}

function bytesInMemory(bytes: Uint8Array): LogBytes {
  const buffer = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  return { size: buffer.length, read: (start, end) => buffer.subarray(start, end) };
}

function bytesOfFile(file: number): LogBytes {
  return {
    size: fstatSync(file).size,
    read(start, end) {
      const buffer = Buffer.allocUnsafe(end - start);
      return buffer.subarray(0, readSync(file, buffer, 0, buffer.length, start));
    },
  };
}
