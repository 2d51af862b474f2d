import type { ApiRequest } from '@workspace-ui/client/kx-client';
import type { SkeletonKind } from '@workspace-ui/components/command-console/command-list-entry';
import type { CommandContext } from '../files/command-context';
import type { ArgumentSpec, ParsedArguments } from '../grammar/argument-spec';
import type { CommandName } from '../texts/command-summaries';

/** One built-in command. It has `request` or `execute`, unless the console handles it itself. */
export interface CommandSpec {
  name: CommandName;
  aliases?: readonly string[];
  positional?: readonly ArgumentSpec[];
  flags?: readonly ArgumentSpec[];
  /** Shown by help in place of `positional`. */
  preferredPositional?: readonly ArgumentSpec[];
  /** Shown by help in place of `flags`. */
  preferredFlags?: readonly ArgumentSpec[];
  /** For commands without a guide. */
  examples?: readonly string[];
  skeleton?: SkeletonKind;
  /** Available only if the host allows administrator commands. */
  admin?: boolean;
  /** Builds the command's only request. */
  request?(args: ParsedArguments): ApiRequest;
  /** Runs a command of several steps and returns its result. */
  execute?(args: ParsedArguments, context: CommandContext): Promise<unknown>;
}
