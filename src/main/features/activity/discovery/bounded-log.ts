import { LOG_CUT_LINE } from '../parsers/session-parse-input';

/** Whole lines of a log, and the place at which the first of them begins. */
export interface LogLines {
  text: string;
  start: number;
}

/** A log that is too long to be read whole. */
export interface LongLog {
  /** Holds what the log says about the session. */
  head: string;
  headEnd: number;
  /** Holds what the user did last. */
  tail: LogLines;
  /**
   * The lines in front of a place, as many as one reading takes, but none of the head. Their text is
   * empty when the last of them is too long for that; there are none when no more may be read.
   */
  readBefore(place: number): Promise<LogLines | undefined>;
}

/** Whether a line of the log holds a prompt of the user. */
export type IsPrompt = (line: string) => boolean;

/**
 * The text of a long log without its middle. When the agent's last run is longer than the tail, its
 * prompt is looked for further back: what a run did may only be shown under that.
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
