/*
 * Tells whether a line is the bare clear command; a line that can't be parsed isn't.
 */
import { parseCommandArguments } from './parse-command-arguments';
import { normalizeCommandInput } from './tokenize-command';

export function isClearCommand(line: string): boolean {
  try {
    const [first, ...rest] = normalizeCommandInput(line);
    // Without specs, any further word or flag throws, but a lone `--` passes.
    parseCommandArguments(rest, []);
    return first?.value === 'clear';
  } catch {
    return false;
  }
}
