/*
 * Turns command specs and the host's additions into the entries, groups and help that the console
 * shows. `buildCommandList` does the selection and ordering, and `buildCommandHelp` builds on its
 * result and on `commandGroupList`. Texts are fetched during each call, so a list built earlier
 * keeps the language it was built in.
 */
import type {
  CommandGroup,
  CommandListEntry,
  QuickCommand,
} from '@workspace-ui/components/command-console/command-list-entry';
import type { HelpContent } from '@workspace-ui/components/command-console/command-record';
import { collectUriArguments } from '../grammar/collect-uri-arguments';
import { consoleTexts } from '../texts/console-texts';
import { type CommandOptions, isCommandAllowed } from './command-options';
import type { CommandSpec } from './command-spec';
import { commandUsage, describeFlags, describePositionals } from './command-usage';
import { COMMAND_GROUPS, ConsoleCommands } from './console-commands';
import { leadingWordSequences, normalizeName, resolveHostCommands } from './resolve-host-commands';

const QUICK_COMMAND_NAMES = ['add-resource', 'add-skill', 'add-memory', 'find', 'compile create'] as const;

/** Returns the commands that this console accepts, in display order and in the current language. */
export function buildCommandList(options: CommandOptions = {}): CommandListEntry[] {
  const { commands: hostCommands, reserved } = resolveHostCommands(options);
  const allowed = ConsoleCommands.filter((command) => isCommandAllowed(command, options));
  // The order comes from COMMAND_GROUPS, not from ConsoleCommands. A command that no group names
  // is left out, and a name whose command is not allowed adds nothing.
  const builtIn = COMMAND_GROUPS.flatMap(({ key, commands }) =>
    commands
      .flatMap((name) => allowed.filter((command) => command.name === name))
      .map((command) => ({ ...toListEntry(command, reserved, options), group: key })),
  );
  const entries = [...builtIn, ...hostCommands.filter((command) => isCommandAllowed(command, options))];

  // Drops the last sequence of each reserved name, so a name that yields just one sequence adds
  // nothing to the set.
  const partialNames = new Set([...reserved].flatMap((name) => leadingWordSequences(name).slice(0, -1)));
  if (!partialNames.size) return entries;
  // One leading `kx ` or `/` is ignored: a normalized `kx foo` and `/foo` are both looked up as
  // `foo`.
  const preserveInputPrefix = (text: string) =>
    partialNames.has(normalizeName(text).replace(/^(kx |\/)/, ''));
  return entries.map((entry) => ({ ...entry, preserveInputPrefix }));
}

export function commandGroupList({ hostCommandGroups = [] }: CommandOptions = {}): CommandGroup[] {
  const labels = consoleTexts().commandGroups;
  return [...COMMAND_GROUPS.map(({ key }) => ({ key, label: labels[key] })), ...hostCommandGroups];
}

export function buildCommandHelp(options: CommandOptions = {}): HelpContent {
  // An entry whose group matches no listed group gets no place in the help, even if it is not
  // hidden.
  const entries = buildCommandList(options).filter((entry) => !entry.hiddenFromSuggestions);
  const toItem = ({ name, inputText, summary, description }: CommandListEntry) => ({
    key: name,
    name: inputText ?? `kx ${name}`,
    description: opensHostUpload(name, options)
      ? consoleTexts().localResourceImportSummary
      : (summary ?? description),
  });
  const sections = commandGroupList(options)
    .map(({ key, label }) => ({
      key,
      label,
      items: entries.filter(({ group }) => group === key).map(toItem),
    }))
    .filter(({ items }) => items.length > 0);
  return { variant: 'command-help', sections };
}

/**
 * A function, so that the examples follow the current language. A command without a guide, or with
 * an empty example list, falls back to its bare name, such as `kx find`.
 */
export const defaultQuickCommands = (): QuickCommand[] =>
  QUICK_COMMAND_NAMES.map((name) => ({
    name,
    value: consoleTexts().commandGuides[name]?.examples[0] ?? `kx ${name}`,
  }));

const opensHostUpload = (name: string, options: CommandOptions) =>
  name === 'add-resource' && options.onOpenLocalResourceImport !== undefined;

/**
 * Aliases that the host has reserved are removed here, so the list does not offer a word that
 * belongs to a host command.
 */
function toListEntry(
  command: CommandSpec,
  reserved: ReadonlySet<string>,
  options: CommandOptions,
): CommandListEntry {
  const { name, positional = [], flags = [] } = command;
  const texts = consoleTexts();
  const guide = texts.commandGuides[name];
  const summary = texts.commands[name];
  const help = { usage: commandUsage(command), options: describeFlags(command) };
  return {
    ...help,
    name,
    aliases: command.aliases?.filter((alias) => !reserved.has(alias)),
    inputText: `kx ${name}`,
    summary,
    description: opensHostUpload(name, options)
      ? texts.localResourceImportHelp
      : (guide?.description ?? summary),
    examples: guide?.examples ?? command.examples,
    quickStart: guide?.quickStart,
    params: describePositionals(command),
    parameterDetails: name === 'compile create' ? { ...help, extra: texts.compileArgsHelp } : undefined,
    skeleton: command.skeleton,
    // Uses the full argument lists, not the preferred ones that help shows, so URIs in arguments
    // missing from help are passed on too. The empty defaults cover commands without arguments.
    resolveUriArguments: (text) => collectUriArguments(text, positional, flags),
  };
}
