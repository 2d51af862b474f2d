import { closeSync, fstatSync, readSync } from 'node:fs';
import { basename } from 'node:path';
import { openRegularFileSync, readRegularFileSync } from '@desktop-kit/system/regular-file';
import { fieldsOf, numberField, textField } from '@shared/untyped-input';
import { decompress } from 'fzstd';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import { cutLongLog, findTitleRow, type IsEnough, type IsPrompt, type LogLines } from './bounded-log';
import type { IndexedSessionFile } from './indexed-session-file';
import { bytesInMemory, joinedBytes, type LogBytes, shortenLongLines } from './long-lines';
import { withShortCalls } from './model-calls';

/** In characters. */
const MAX_READ_BYTES = 4_000_000;
const HEAD_BYTES = MAX_READ_BYTES / 4;
const TAIL_BYTES = MAX_READ_BYTES / 2;
const STEP_BACK_BYTES = MAX_READ_BYTES / 4;

const MAX_BYTES_OF_A_CHARACTER = 3;
const LINE_FEED = 0x0a;
const LINE_BREAK = bytesInMemory(Buffer.of(LINE_FEED));

/** Reads a log, dropping the middle of a long one. Throws file system and zstd errors. */
export async function readBoundedSessionFileText(
  { filePath, earlierLogs = {} }: Pick<IndexedSessionFile, 'filePath' | 'earlierLogs'>,
  isPrompt: IsPrompt,
  isEnough?: IsEnough,
): Promise<string> {
  const parts = [openLog(filePath)];
  try {
    putEarlierLogsBefore(parts, earlierLogs);
    return await boundedText(joinedBytes(parts), isPrompt, isEnough);
  } finally {
    for (const { close } of parts) close?.();
  }
}

export function unpackBoundedText(packed: Buffer, isPrompt: IsPrompt, isEnough?: IsEnough): Promise<string> {
  return boundedText(bytesInMemory(decompress(packed)), isPrompt, isEnough);
}

function openLog(path: string): LogBytes {
  if (/\.zstd?$/.test(path)) return bytesInMemory(decompress(readRegularFileSync(path)));
  const log = bytesOfFile(openRegularFileSync(path));
  return basename(path).startsWith('model-io-') ? withShortCalls(log) : log;
}

/** A log may continue the beginning of another one, and that one of a third. */
function putEarlierLogsBefore(parts: LogBytes[], earlierLogs: Readonly<Record<string, string>>): void {
  const unread = new Map(Object.entries(earlierLogs));
  while (unread.size > 0) {
    const { id, end } = historyBaseOf(parts[0]!);
    const path = unread.get(id);
    if (!path || end <= 0) return;
    unread.delete(id);
    try {
      const log = openLog(path);
      parts.unshift({ ...log, size: Math.min(end, log.size) }, LINE_BREAK);
    } catch {
      return;
    }
  }
}

function historyBaseOf({ size, read }: LogBytes): { id: string; end: number } {
  const start = read(0, Math.min(size, HEAD_BYTES));
  const header = safeParseJsonObject(start.toString('utf8', 0, start.indexOf(LINE_FEED)));
  const base = fieldsOf(fieldsOf(header.payload).history_base);
  return { id: textField(base, 'thread_id') ?? '', end: numberField(base, 'end_byte_offset') ?? 0 };
}

async function boundedText(log: LogBytes, isPrompt: IsPrompt, isEnough?: IsEnough): Promise<string> {
  const text = textThatFits(log);
  if (text !== undefined) return text;
  const shortened = shortenLongLines(log);
  return (shortened === log ? undefined : textThatFits(shortened)) ?? cutText(shortened, isPrompt, isEnough);
}

function textThatFits({ size, read }: LogBytes): string | undefined {
  if (size > MAX_READ_BYTES * MAX_BYTES_OF_A_CHARACTER) return undefined;
  const text = read(0, size).toString();
  return text.length <= MAX_READ_BYTES ? text : undefined;
}

function cutText({ size, read }: LogBytes, isPrompt: IsPrompt, isEnough?: IsEnough): Promise<string> {
  const head = read(0, HEAD_BYTES);
  const headEnd = head.lastIndexOf(LINE_FEED) + 1;
  const linesBefore = (place: number, byteCount: number): LogLines => {
    const start = Math.max(headEnd, place - byteCount);
    const bytes = read(start, place);
    // The head ends at a line break; any other offset may be in the middle of a line.
    const skipped = start === headEnd ? 0 : bytes.subarray(0, -1).indexOf(LINE_FEED) + 1;
    const isPartOfLine = start > headEnd && skipped === 0;
    return { bytes: bytes.subarray(isPartOfLine ? bytes.length : skipped), start: start + skipped };
  };
  return cutLongLog(
    {
      head: head.subarray(0, headEnd),
      headEnd,
      tail: linesBefore(size, TAIL_BYTES),
      readBefore: async (place) => linesBefore(place, STEP_BACK_BYTES),
      titleRow: findTitleRow(read, headEnd, size),
    },
    isPrompt,
    isEnough,
  );
}

function bytesOfFile(file: number): LogBytes {
  return {
    size: fstatSync(file).size,
    read(start, end, buffer = Buffer.allocUnsafe(end - start)) {
      return buffer.subarray(0, readSync(file, buffer, 0, end - start, start));
    },
    close: () => closeSync(file),
  };
}
