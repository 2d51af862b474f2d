import { parsePiSessionJsonl } from './pi';
import type { SessionParser } from './session-parse-input';
import { stripInlineSystemTags } from './shared/prompt-text';

const SYSTEM_NOTE = /^System: \[/;
const UNTRUSTED_HEADING = /^[^\n]*\(untrusted\b[^()\n]*\):[ \t]*(?:\n|$)/;
const FENCED_BLOCK = /^(```+)[^\n]*\n[\s\S]*?\n\1[^\n]*/;
const TIME_OF_MESSAGE = /^\[(?:Mon|Tue|Wed|Thu|Fri|Sat|Sun) \d{4}-\d\d-\d\d \d\d:\d\d [^\s\]]+\]/;
const EMPTY_LINE = /\n[ \t]*(?:\n|$)/;
/** Matches what OpenClaw tells the agent by itself, such as heartbeats and orders to sub-agents. */
const OWN_MESSAGE = /^\[(?:OpenClaw |Subagent Context\])/;

/** OpenClaw logs in pi's format, with its own notes in front of what the user typed. */
export const parseOpenclawSessionJsonl: SessionParser = (input) => parsePiSessionJsonl(input, typedText);

function typedText(text: string): string {
  const prompt = withoutNotes(stripInlineSystemTags(text));
  return OWN_MESSAGE.test(prompt) ? '' : prompt;
}

function withoutNotes(text: string): string {
  let rest = text;
  for (let end = endOfNote(rest); end > 0; end = endOfNote(rest)) rest = rest.slice(end).trimStart();
  return rest;
}

/** Returns the length of the note at the start of a text, or 0 without one. */
function endOfNote(text: string): number {
  const time = TIME_OF_MESSAGE.exec(text);
  if (time) return time[0].length;
  if (SYSTEM_NOTE.test(text)) return endOfParagraph(text, 0);
  const heading = UNTRUSTED_HEADING.exec(text)?.[0].length;
  if (!heading) return 0;
  // A fenced block may hold empty lines.
  const block = FENCED_BLOCK.exec(text.slice(heading))?.[0].length ?? 0;
  return endOfParagraph(text, heading + block);
}

function endOfParagraph(text: string, start: number): number {
  const found = EMPTY_LINE.exec(text.slice(start));
  return found ? start + found.index + found[0].length : text.length;
}
