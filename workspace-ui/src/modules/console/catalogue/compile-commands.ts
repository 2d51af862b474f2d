/*
 * Defines the two compile commands and how their arguments become request bodies. `compile` either
 * runs a stored name or takes its inputs directly, and `compileBody` keeps these two forms apart.
 * `compile create` marks its inputs as required and sends the parsed arguments as they are.
 */
import { ApiPaths } from '@workspace-ui/client/api-paths';
import { isValidName } from '@workspace-ui/compile/compile-name';
import type { ArgumentSpec, ParsedArguments } from '../grammar/argument-spec';
import { CommandError } from '../grammar/command-error';
import type { CommandSpec } from './command-spec';
import { countGiven } from './shared-arguments';

const DEFAULT_SKILL = 'halvet://system/compile/example-skills/llm-wiki/SKILL.md';

/**
 * The value is parsed under `compile_name`, the key that `compileBody` reads and that both
 * requests send.
 */
const NAME: ArgumentSpec = {
  name: 'compile-name',
  valueKey: 'compile_name',
  pattern: { test: isValidName },
  placeholder: 'name',
};
const INPUTS: ArgumentSpec[] = [
  { name: 'from', kind: 'uri-list', placeholder: 'source-uri', descriptionKey: 'compile-from' },
  { name: 'to', kind: 'uri', placeholder: 'target-uri', descriptionKey: 'compile-to' },
  { name: 'skill', kind: 'uri', placeholder: 'skill-uri' },
];
const INSTRUCTION: ArgumentSpec = { name: 'instruction', placeholder: 'text' };

export const COMPILE_COMMANDS: CommandSpec[] = [
  {
    name: 'compile',
    skeleton: 'write',
    flags: [NAME, ...INPUTS, INSTRUCTION],
    preferredFlags: [{ ...NAME, required: true }],
    // The body is built before the request exists, so a bad combination throws here and nothing is
    // sent.
    request: (args) => ({ method: 'POST', path: ApiPaths.compile, body: compileBody(args) }),
  },
  {
    name: 'compile create',
    skeleton: 'write',
    flags: [
      ...[NAME, ...INPUTS].map((flag) => ({ ...flag, required: true })),
      INSTRUCTION,
      { name: 'args', kind: 'json-object', placeholder: 'json-object', descriptionKey: 'compile-args' },
    ],
    request: (body) => ({ method: 'POST', path: ApiPaths.compileCreate, body }),
  },
];

function compileBody({ compile_name, from, to, skill, instruction }: ParsedArguments) {
  if (compile_name !== undefined) {
    if (countGiven(from, to, skill, instruction)) throw new CommandError('compileNamedRunInputs');
    return { compile_name };
  }
  // With only `--to` given, the error asks for `--from`. With neither, it asks for
  // `--compile-name`, the form that help shows.
  if (!from) throw new CommandError('missingArgument', to ? '--from' : '--compile-name');
  if (!to) throw new CommandError('missingArgument', '--to');
  // Only this form has a default skill; `compile create` insists on one.
  return { from, to, skill: skill ?? DEFAULT_SKILL, instruction };
}
