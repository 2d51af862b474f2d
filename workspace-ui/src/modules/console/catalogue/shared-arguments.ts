/*
 * Holds the argument specs that several console commands share, and small helpers that turn parsed
 * values into parts of a request. The specs are plain data: `name` is what the user sees, and
 * `valueKey` is the key under which the value reaches a command. The helpers keep no state.
 */
import type { ArgumentSpec, ParsedArguments } from '../grammar/argument-spec';
import { CommandError } from '../grammar/command-error';

export const NON_BLANK = /\S/;

export const URI: ArgumentSpec = { name: 'uri', kind: 'uri' };
export const WAIT: ArgumentSpec = { name: 'wait', kind: 'boolean' };
export const TAGS: ArgumentSpec = { name: 'tags', placeholder: 'k=v' };
export const TELEMETRY: ArgumentSpec = {
  name: 'telemetry',
  kind: 'boolean-or-json',
  placeholder: 'true|json',
};
/**
 * A copy of `TELEMETRY`, so a change to its kind or placeholder reaches both specs.
 */
export const HIDDEN_TELEMETRY: ArgumentSpec = { ...TELEMETRY, hidden: true };

/**
 * `tagFields` applies `replace` itself when no mode is given, so `helpDefault` must stay in step
 * with it.
 */
export const TAG_MODE: ArgumentSpec = {
  name: 'tag-mode',
  valueKey: 'tag_mode',
  choices: ['replace', 'append', 'clear'],
  helpDefault: 'replace',
};

export const PROCESSING_MODE: ArgumentSpec = {
  name: 'processing-mode',
  valueKey: 'processing_mode',
  choices: ['semantic_and_vectors', 'vectors_only'],
  helpDefault: 'semantic_and_vectors',
};

export const NODE_LIMIT: ArgumentSpec = {
  name: 'node-limit',
  alias: '-n',
  aliases: ['--node_limit', '--limit'],
  valueKey: 'node_limit',
  kind: 'integer',
  max: 2_147_483_647,
  defaultValue: 256,
  placeholder: 'n',
};

export const LEVEL_LIMIT: ArgumentSpec = {
  name: 'level-limit',
  alias: '-L',
  aliases: ['--level_limit'],
  valueKey: 'level_limit',
  kind: 'integer',
  placeholder: 'n',
};

/**
 * Pieces are neither trimmed nor filtered: `a=1, b=2` gives `a=1` and ` b=2`.
 */
export const splitAtCommas = (value: unknown): string[] | undefined =>
  typeof value === 'string' ? value.split(',') : undefined;

/** The body fields for `--tags` and `--tag-mode`. Without tags, only the mode `clear` means anything. */
export function tagFields(tags: unknown, mode: unknown): ParsedArguments {
  // Given tags are sent with whatever mode was typed: `a=1` without a mode gives `tags: ['a=1']`
  // and `tag_mode: 'replace'`.
  if (tags !== undefined) return { tags: splitAtCommas(tags), tag_mode: mode ?? 'replace' };
  return mode === 'clear' ? { tags: [], tag_mode: mode } : {};
}

/**
 * Just `undefined` counts as not given, so `false`, `0` and an empty string are counted.
 */
export const countGiven = (...values: unknown[]): number =>
  values.filter((value) => value !== undefined).length;

/** Builds a path from a typed id. An id that the builder refuses, such as `..`, is an invalid argument. */
export function pathWithId(build: (id: string) => string, argumentName: string, id: unknown): string {
  try {
    return build(String(id));
  } catch {
    // The builder's own error is dropped, and the message names the argument and the id as typed.
    throw new CommandError('invalidArgument', `${argumentName}: ${id}`);
  }
}
