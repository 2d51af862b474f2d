import type { CommandListEntry } from '../command-list-entry';
import { matchCommandPrefix } from '../completion/match-command-prefix';

const HEADING = /^\s*(\*\*[^\r\n]+\*\*|\/[^\r\n]*)\r?\n(?:[ \t]*\r?\n)?/;

/** Drops a title that only repeats the command, which the record already shows. */
export function stripEchoedTitle(title: string | undefined, command?: CommandListEntry): string | undefined {
  if (!title || !command) return title;
  const bare = title
    .trim()
    .replace(/^\*\*(.*)\*\*$/, '$1')
    .replace(/^\/+/, '')
    .trim();
  return matchCommandPrefix(bare, [command])?.rest === '' ? undefined : title;
}

/** Drops a first line that only repeats the command. */
export function stripEchoedHeading(text: string, command?: CommandListEntry): string {
  const heading = HEADING.exec(text);
  return heading && !stripEchoedTitle(heading[1], command) ? text.slice(heading[0].length) : text;
}
