/*
 * Derives the usage line and the argument descriptions of a command from its specs. Both start
 * from the same filtered lists, so help cannot describe an argument that the usage line omits.
 * Wording comes from the parameter texts, with the spec's own data as a fallback.
 */
import type {
  CommandOption,
  CommandParameter,
} from '@workspace-ui/components/command-console/command-list-entry';
import type { ArgumentSpec } from '../grammar/argument-spec';
import { parameterTexts } from '../texts/parameter-texts';
import type { CommandSpec } from './command-spec';

/** Returns a line such as `kx rm <uri> [--recursive]`. */
export function commandUsage(command: CommandSpec): string {
  const positionals = shownPositionals(command).map((spec) =>
    spec.optional ? `[${placeholderOf(spec)}]` : `<${placeholderOf(spec)}>`,
  );
  // For `compile create` this ends in `--skill <skill-uri> [--instruction <text>] [--args
  // <json-object>]`: required flags stay bare and the others get brackets.
  const flags = shownFlags(command).map((spec) => (spec.required ? flagForm(spec) : `[${flagForm(spec)}]`));
  return ['kx', command.name, ...positionals, ...flags].join(' ');
}

export const describePositionals = (command: CommandSpec): CommandParameter[] =>
  shownPositionals(command).map((spec) => ({
    label: spec.name,
    description: helpText(spec) ?? (spec.kind === 'uri' ? 'halvet://…' : spec.name),
    required: !spec.optional,
    defaultValue: spec.defaultValue?.toString(),
  }));

export const describeFlags = (command: CommandSpec): CommandOption[] =>
  shownFlags(command).map((spec) => ({
    token: spec.alias ? `${spec.alias}, ${flagForm(spec)}` : flagForm(spec),
    description: helpText(spec) ?? spec.choices?.join(' | ') ?? spec.name,
    required: spec.required === true,
    defaultValue: (spec.helpDefault ?? spec.defaultValue)?.toString(),
  }));

const shown = (specs: readonly ArgumentSpec[] = []) => specs.filter(({ hidden }) => !hidden);
/**
 * A preferred list replaces the normal one completely, even when it is empty. Hidden specs are
 * dropped from either.
 */
const shownPositionals = (command: CommandSpec) => shown(command.preferredPositional ?? command.positional);
const shownFlags = (command: CommandSpec) => shown(command.preferredFlags ?? command.flags);
const placeholderOf = (spec: ArgumentSpec) => spec.placeholder ?? spec.name;
/**
 * `descriptionKey` lets flags that share a name have different texts, as with `compile-from` for
 * `from`.
 */
const helpText = (spec: ArgumentSpec) => parameterTexts()[spec.descriptionKey ?? spec.name];

function flagForm(spec: ArgumentSpec): string {
  if (spec.kind === 'boolean') return `--${spec.name}`;
  const value = `<${placeholderOf(spec)}>`;
  // The value of a `boolean-or-json` flag may be left out, so it has brackets of its own inside
  // those of an optional flag.
  return `--${spec.name} ${spec.kind === 'boolean-or-json' ? `[${value}]` : value}`;
}
