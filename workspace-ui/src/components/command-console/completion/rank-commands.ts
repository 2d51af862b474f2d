/*
 * Orders commands by how closely their names or description fit a keyword, then drops repeated
 * names. The sort is stable, so commands of equal rank keep the order they came in, and an empty
 * keyword ranks all of them 0.
 */
import type { CommandListEntry } from '../command-list-entry';
import { commandNames } from './match-command-prefix';

/** Returns the commands that fit a keyword, best first and each name once. */
export function rankCommands(
  keyword: string,
  commands: readonly CommandListEntry[],
  extraNames?: (command: CommandListEntry) => readonly string[],
): CommandListEntry[] {
  const wanted = keyword.trim().toLowerCase();
  const nameOf = ({ name }: CommandListEntry) => name.trim().toLowerCase();
  // Repeats go after the sort, so that the better ranked of two commands with one name stays.
  return commands
    .map((command) => ({ command, rank: wanted ? rankOf(command, wanted, extraNames?.(command)) : 0 }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank)
    .map(({ command }) => command)
    .filter((command, index, all) => all.findIndex((other) => nameOf(other) === nameOf(command)) === index);
}

/** Lower is better; -1 means no fit. */
function rankOf(command: CommandListEntry, keyword: string, extraNames: readonly string[] = []): number {
  const names = [...commandNames(command), ...extraNames].map((name) => name.toLowerCase());
  // The rank is the position of the first test that passes. For the keyword `ls`, the name `ls`
  // gives 0, `lsof` 1, `tools` 2, and a hit only in the summary 3.
  return [
    names.includes(keyword),
    names.some((name) => name.startsWith(keyword)),
    names.some((name) => name.includes(keyword)),
    (command.summary ?? command.description)?.toLowerCase().includes(keyword),
  ].indexOf(true);
}
