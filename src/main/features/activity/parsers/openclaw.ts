import { parsePiSessionJsonl } from './pi';
import type { SessionParser } from './session-parse-input';
import { stripInlineSystemTags } from './shared/prompt-text';
import { typedOrProgram, type UserMessage } from './shared/user-message';

const SYSTEM_NOTE = /^System: \[/;
const UNTRUSTED_HEADING = /^[^\n]*\(untrusted\b[^()\n]*\):[ \t]*(?:\n|$)/;
const FENCED_BLOCK = /^(```+)[^\n]*\n[\s\S]*?\n\1[^\n]*/;
/** Matches when a message was sent, and through which channel. */
const ENVELOPE = /^\[(?:[^[\]\n]+ )?\d{4}-\d\d-\d\d \d\d:\d\d [^\s\]]+\]/;
const MESSAGE_ID = /^\[message_id: [^\]\n]+\][ \t]*$/gm;
const EMPTY_LINE = /\n[ \t]*(?:\n|$)/;
/** Matches what OpenClaw tells the agent by itself, such as heartbeats, scheduled runs and events. */
const OWN_MESSAGE =
  /^(?:\[(?:OpenClaw |Subagent Context\]|cron:)|Read HEARTBEAT\.md if it exists|A new session was started via \/new or \/reset\.|A background task ".*" just )/;
/** A note of the system may have several paragraphs, so its end isn't known. */
const HEARTBEAT_AFTER_NOTE = /^System: \[[\s\S]*\nRead HEARTBEAT\.md if it exists/;

/** OpenClaw logs in pi's format, with its own notes in front of what the user typed. */
export const parseOpenclawSessionJsonl: SessionParser = (input) => parsePiSessionJsonl(input, messageIn);

function messageIn(text: string): UserMessage {
  const message = stripInlineSystemTags(text);
  const typed = withoutNotes(message).replace(MESSAGE_ID, '').trim();
  const isOwn = OWN_MESSAGE.test(typed) || HEARTBEAT_AFTER_NOTE.test(message);
  // A message may hold only notes.
  return message && (isOwn || !typed) ? { speaker: 'other', typed: '' } : typedOrProgram(typed);
}

function withoutNotes(text: string): string {
  let rest = text;
  for (let end = endOfNote(rest); end > 0; end = endOfNote(rest)) rest = rest.slice(end).trimStart();
  return rest;
}

/** Returns the length of the note at the start of a text, or 0 without one. */
function endOfNote(text: string): number {
  const envelope = ENVELOPE.exec(text);
  if (envelope) return envelope[0].length;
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
