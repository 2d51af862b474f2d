/*
 * Defines the error that the grammar throws and composes its message. The error carries code,
 * value and usage beside the finished text, and as a `CommandMessage` it can itself be passed to
 * `commandErrorMessage` again.
 */
import { commandMessages } from '../texts/command-messages';

export type CommandErrorCode = keyof ReturnType<typeof commandMessages>;

/** The parts of an error's message, to compose it again in another language. */
export interface CommandMessage {
  code: CommandErrorCode;
  value?: string;
  usage?: string;
}

export function commandErrorMessage({ code, value = '', usage }: CommandMessage): string {
  const text = commandMessages()[code](value);
  return usage ? `${text}\n${usage}` : text;
}

export class CommandError extends Error implements CommandMessage {
  override readonly name = 'CommandError';

  constructor(
    readonly code: CommandErrorCode,
    readonly value?: string,
    readonly usage?: string,
  ) {
    super(commandErrorMessage({ code, value, usage }));
  }
}
