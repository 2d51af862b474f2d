import { LOG_CUT_LINE } from '../parsers/session-parse-input';

/** Complete lines of a log, with the offset of the first one. */
export interface LogLines {
  text: string;
  start: number;
}

/** A log that is too long to be read whole. */
export interface LongLog {
  /** The start of the log, which holds the session's metadata. */
  head: string;
  headEnd: number;
  /** The end of the log, which holds the latest turns. */
  tail: LogLines;
  /**
   * Reads one chunk of lines before an offset, stopping at the head. The text is empty if the last line
   * exceeds the chunk size. Returns undefined when no more may be read.
   */
  readBefore(place: number): Promise<LogLines | undefined>;
}

/** Whether a line of the log holds a prompt of the user. */
export type IsPrompt = (line: string) => boolean;

/**
 * Returns a long log without its middle. If the agent's last run is longer than the tail, searches backwards
 * for its prompt, so the run's output isn't attributed to another prompt.
 */
export async function cutLongLog(log: LongLog, isPrompt: IsPrompt): Promise<string> {
  const { head, headEnd, tail } = log;
  if (fromLastPrompt(tail.text, isPrompt)) return joinLines(head, LOG_CUT_LINE, tail.text);
  let endOfRun = tail.text;
  let place = tail.start;
  while (place > headEnd) {
    const lines = await log.readBefore(place);
    if (!lines) return head;
    const run = fromLastPrompt(lines.text, isPrompt);
    if (run) return joinLines(head, LOG_CUT_LINE, run, endOfRun);
    // The line that is too long may be the prompt.
    if (!lines.text) endOfRun = '';
    place = lines.start;
  }
  return joinLines(head, endOfRun);
}

function fromLastPrompt(text: string, isPrompt: IsPrompt): string {
  const lines = text.split('\n');
  const last = lines.findLastIndex((line) => line !== '' && isPrompt(line));
  return last < 0 ? '' : lines.slice(last).join('\n');
}

function joinLines(...parts: string[]): string {
  return parts.map((part) => (part.endsWith('\n') ? part : `${part}\n`)).join('');
}
