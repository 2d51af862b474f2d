import type { CommandOptions, HostCommand } from './command-options';
import { ConsoleCommands } from './console-commands';

export const normalizeName = (name: string): string => name.trim().toLowerCase().replace(/\s+/g, ' ');

/** Returns `a`, `a b` and `a b c` for the name `a b c`. */
export const leadingWordSequences = (name: string): string[] =>
  name.split(' ').map((_, index, words) => words.slice(0, index + 1).join(' '));

/** Keeps the host's commands and aliases that shadow neither a built-in name nor an earlier one. */
export function resolveHostCommands({ hostCommands = [] }: CommandOptions) {
  const reserved = new Set<string>();
  const reserve = (text: string): boolean => {
    const name = normalizeName(text);
    if (!name || reserved.has(name) || leadingWordSequences(name).some(isBuiltInName)) return false;
    reserved.add(name);
    return true;
  };

  const commands = hostCommands.flatMap((command): HostCommand[] => {
    if (!reserve(command.name)) return [];
    const inputName = command.inputText?.trim().replace(/^kx[ \t]+/i, '') ?? '';
    const aliases = [...(command.aliases ?? []), inputName].filter(reserve);
    const names = [command.name, ...aliases];
    const keepsInputText = names.map(normalizeName).includes(normalizeName(inputName));
    const fallback = names.some(startsWithBuiltInAlias) ? `kx ${command.name}` : undefined;
    const inputText = keepsInputText ? command.inputText : fallback;
    const inputAliases = names.map((name) => `kx ${name}`).filter((form) => form !== inputText);
    return [{ ...command, aliases, inputText, inputAliases }];
  });
  return { commands, reserved };
}

const isBuiltInName = (text: string) => ConsoleCommands.some(({ name }) => name === text);

function startsWithBuiltInAlias(name: string): boolean {
  const [firstWord = ''] = normalizeName(name).split(' ');
  return ConsoleCommands.some(({ aliases }) => aliases?.includes(firstWord));
}
