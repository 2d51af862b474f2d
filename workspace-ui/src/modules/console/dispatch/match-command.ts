/*
 * Resolves typed words to a built-in or a host command by comparing them with every name and
 * alias, word by word from the start. The built-in commands are searched first, and the host's
 * only if that finds nothing or just an alias, so a host can't replace a built-in's main name.
 */
import type { CommandOptions, HostCommand } from '../catalogue/command-options';
import type { CommandSpec } from '../catalogue/command-spec';
import { ConsoleCommands } from '../catalogue/console-commands';
import { normalizeName, resolveHostCommands } from '../catalogue/resolve-host-commands';

export type CommandMatch = { wordCount: number } & ({ builtIn: CommandSpec } | { host: HostCommand });

/** Finds the command with the longest name at the start of `words`. A host may take over a built-in alias. */
export function matchCommand(words: readonly string[], options: CommandOptions): CommandMatch | undefined {
  const builtIn = longestMatch(ConsoleCommands, words, (name) => name);
  if (!builtIn || builtIn.isAlias) {
    // Only host names are compared in lower case. Built-in names must match exactly as typed.
    const lowerCased = words.map((word) => word.toLowerCase());
    const host = longestMatch(resolveHostCommands(options).commands, lowerCased, normalizeName);
    if (host) return { host: host.command, wordCount: host.words.length };
  }
  return builtIn && { builtIn: builtIn.command, wordCount: builtIn.words.length };
}

function longestMatch<Command extends { name: string; aliases?: readonly string[] }>(
  commands: readonly Command[],
  typed: readonly string[],
  normalize: (name: string) => string,
) {
  // If `session` and `session commit` both match, the two-word name wins. The sort is stable, so
  // on a tie the earlier command wins, and a command's name comes before its aliases.
  return commands
    .flatMap((command) =>
      [command.name, ...(command.aliases ?? [])].map((name, index) => ({
        command,
        words: normalize(name).split(' '),
        isAlias: index > 0,
      })),
    )
    .filter(({ words }) => words.every((word, index) => word === typed[index]))
    .sort((a, b) => b.words.length - a.words.length)[0];
}
