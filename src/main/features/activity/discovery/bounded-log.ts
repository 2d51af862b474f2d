import { LOG_CUT_LINE } from '../parsers/session-parse-input';

/** Complete lines of a log, with the offset of the first one. */
export interface LogLines {
  bytes: Buffer;
  start: number;
}

/** Reads the bytes between two offsets, into `buffer` if there is one. */
export type ReadBytes = (start: number, end: number, buffer?: Buffer) => Buffer;

/** A log that is too long to be read whole. Its parts are bytes, so that only the result is decoded. */
export interface LongLog {
  /** The start of the log, which holds the session's metadata. */
  head: Buffer;
  headEnd: number;
  /** The end of the log, which holds the latest turns. */
  tail: LogLines;
  /**
   * Reads one chunk of lines before an offset, stopping at the head. It is empty if the last line exceeds the
   * chunk size. Returns undefined when no more may be read.
   */
  readBefore(place: number): Promise<LogLines | undefined>;
  /** The last row in which the user named the session, or an empty string. It may be in the middle. */
  titleRow: string;
}

/** The script for other machines searches for the same text, which only a row of this type has unescaped. */
const TITLE_MARK = '"type":"custom-title"';
const MAX_TITLE_ROW_BYTES = 10_000;
/** A log of hundreds of megabytes would take too long to search as a whole. */
const TITLE_SEARCH_BYTES = 32_000_000;
const TITLE_STEP_BYTES = 1_000_000;
const LINE_FEED = 0x0a;

/** Parsing twice as much would exceed the memory of a worker thread. */
const MAX_TAIL_CHARS = 32_000_000;

/** Whether a line of the log holds a prompt of the user. */
export type IsPrompt = (line: string) => boolean;
/** Whether the log needn't be read further back than these lines. */
export type IsEnough = (lines: string) => boolean | Promise<boolean>;

/**
 * Returns a long log without its middle. If the agent's last run is longer than the tail, searches backwards
 * for its prompt, so the run's output isn't attributed to another prompt. With `isEnough`, the tail first grows
 * until that is true of its beginning.
 */
export async function cutLongLog(log: LongLog, isPrompt: IsPrompt, isEnough?: IsEnough): Promise<string> {
  const { head, headEnd, titleRow } = log;
  const tail = isEnough ? await extendTail(log, isEnough) : log.tail;
  // Nothing had to be left out.
  if (tail.start === headEnd) return joinLines(head, tail.bytes).toString();
  if (fromLastPrompt(tail.bytes, isPrompt))
    return joinLines(head, LOG_CUT_LINE, titleRow, tail.bytes).toString();
  let endOfRun: Buffer | string = tail.bytes;
  let place = tail.start;
  while (place > headEnd) {
    const lines = await log.readBefore(place);
    if (!lines) return joinLines(head, titleRow, LOG_CUT_LINE).toString();
    const run = fromLastPrompt(lines.bytes, isPrompt);
    if (run) return joinLines(head, LOG_CUT_LINE, run, titleRow, endOfRun).toString();
    // The line that is too long may be the prompt.
    if (lines.bytes.length === 0) endOfRun = LOG_CUT_LINE;
    place = lines.start;
  }
  return joinLines(head, titleRow, endOfRun).toString();
}

/** Reads backwards until it is enough, or no more may be read. */
async function extendTail({ headEnd, tail, readBefore }: LongLog, isEnough: IsEnough): Promise<LogLines> {
  const parts: (Buffer | string)[] = [tail.bytes];
  let { start } = tail;
  let text = tail.bytes.toString();
  let length = text.length;
  while (start > headEnd && !(await isEnough(text))) {
    const lines = await readBefore(start);
    if (!lines) break;
    text = lines.bytes.toString();
    length += text.length;
    if (length > MAX_TAIL_CHARS) break;
    // A line that is too long is left out.
    parts.unshift(text ? lines.bytes : LOG_CUT_LINE);
    start = lines.start;
  }
  return { bytes: joinLines(...parts), start };
}

/** Finds the `titleRow` between two offsets by its bytes, since decoding and parsing would take much longer. */
export function findTitleRow(read: ReadBytes, start: number, end: number): string {
  const first = Math.max(start, end - TITLE_SEARCH_BYTES);
  // Allocating a buffer for each step would take ten times as long as the search.
  const buffer = Buffer.allocUnsafe(TITLE_STEP_BYTES + TITLE_MARK.length);
  for (let place = end; place > first; place -= TITLE_STEP_BYTES) {
    const stepStart = Math.max(first, place - TITLE_STEP_BYTES);
    // The steps overlap, because the text may lie across their boundary.
    const found = read(stepStart, Math.min(end, place + TITLE_MARK.length), buffer).lastIndexOf(TITLE_MARK);
    if (found < 0) continue;
    const mark = stepStart + found;
    const before = read(Math.max(start, mark - MAX_TITLE_ROW_BYTES), mark).toString();
    const after = read(mark, Math.min(end, mark + MAX_TITLE_ROW_BYTES)).toString();
    return before.slice(before.lastIndexOf('\n') + 1) + after.split('\n', 1)[0];
  }
  return '';
}

/** Searches backwards, because the last prompt is usually near the end. */
function fromLastPrompt(lines: Buffer, isPrompt: IsPrompt): Buffer | undefined {
  let start: number;
  for (let end = lines.length; end > 0; end = start - 1) {
    start = lines.lastIndexOf(LINE_FEED, end - 1) + 1;
    if (start < end && isPrompt(lines.toString('utf8', start, end))) return lines.subarray(start);
  }
  return undefined;
}

function joinLines(...parts: (Buffer | string)[]): Buffer {
  const lineBreak = Buffer.of(LINE_FEED);
  const lines = parts.flatMap((part) => {
    const bytes = typeof part === 'string' ? Buffer.from(part) : part;
    return bytes.at(-1) === LINE_FEED ? bytes : [bytes, lineBreak];
  });
  return Buffer.concat(lines);
}
