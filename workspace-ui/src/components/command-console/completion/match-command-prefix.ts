import { escapePattern } from '@ui-base/text/escape-pattern';
import type { CommandListEntry, CommandParameter } from '../command-list-entry';

export interface CommandPrefixMatch {
  command: CommandListEntry;
  leadingWhitespace: string;
  /** The command words exactly as typed. */
  prefix: string;
  /** Everything after them, including the separating space. */
  rest: string;
}

export const commandInputText = ({ inputText, name }: CommandListEntry): string => inputText?.trim() || name;

export const commandNames = ({ name, aliases = [] }: CommandListEntry): string[] => [name, ...aliases];

export const leadingWhitespaceOf = (text: string): string =>
  text.slice(0, text.length - text.trimStart().length);

/** Returns the full texts that start a command, such as `kx ls` and `kx list`. */
export function commandInputForms(command: CommandListEntry): string[] {
  const { name, aliases = [], inputAliases } = command;
  const text = commandInputText(command);
  if (inputAliases) return [text, ...inputAliases];
  if (!text.endsWith(` ${name}`)) return [text];
  return [text, ...aliases.map((alias) => text.slice(0, -name.length) + alias)];
}

/** Finds the longest command at the start of a text, in any letter case and with or without `kx` or a slash. */
export function matchCommandPrefix(
  text: string,
  commands: readonly CommandListEntry[],
): CommandPrefixMatch | undefined {
  const body = text.trimStart();
  let best: CommandPrefixMatch | undefined;
  for (const command of commands) {
    for (const pattern of patternsOf(command)) {
      const prefix = pattern.exec(body)?.[0] ?? '';
      if (prefix.length <= (best?.prefix.length ?? 0)) continue;
      best = {
        command,
        leadingWhitespace: leadingWhitespaceOf(text),
        prefix,
        rest: body.slice(prefix.length),
      };
    }
  }
  return best;
}

export const keepsTypedPrefix = ({ command, prefix }: CommandPrefixMatch): boolean =>
  [prefix, commandInputText(command)].some((words) => command.preserveInputPrefix?.(words));

export const displayedCommandWords = (match: CommandPrefixMatch): string =>
  match.rest.trim() && keepsTypedPrefix(match) ? match.prefix : commandInputText(match.command);

/** Spells the command at the start of a text in its standard form: `/list x` becomes `kx ls x`. */
export function canonicalCommandText(text: string, commands: readonly CommandListEntry[]): string {
  const match = matchCommandPrefix(text, commands);
  return match ? match.leadingWhitespace + displayedCommandWords(match) + match.rest : text;
}

/** The arguments to hint at after a bare command: its positionals, or else whatever is required. */
export function argumentPlaceholders({ params = [], options = [] }: CommandListEntry): CommandParameter[] {
  const positionals = params.filter(({ label }) => !label.startsWith('-'));
  if (positionals.length) return positionals;
  return [...params, ...options.map((option) => ({ ...option, label: option.token }))].filter(
    ({ required }) => required,
  );
}

// Every key press matches all commands, so their patterns are compiled once.
const patterns = new WeakMap<CommandListEntry, RegExp[]>();

function patternsOf(command: CommandListEntry): RegExp[] {
  let compiled = patterns.get(command);
  if (!compiled) {
    const names = commandNames(command);
    compiled = [...commandInputForms(command), ...names, ...names.map((name) => `/${name}`)].map(toPattern);
    patterns.set(command, compiled);
  }
  return compiled;
}

function toPattern(form: string): RegExp {
  const words = escapePattern(form.trim()).split(/[ \t]+/);
  return new RegExp(`^${words.join('[ \\t]+')}(?=\\s|$)`, 'i');
}
