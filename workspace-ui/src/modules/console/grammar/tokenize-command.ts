import { CommandError } from './command-error';

export interface CommandToken {
  /** The word without its quotes and escapes. */
  value: string;
  /** A quoted or escaped word is no flag, except through `shortPrefix`. */
  literal: boolean;
  /** The number of characters before the first quote in a word like `-p'a b'`. */
  shortPrefix?: number;
  /** For each character of `value`, its index in the line. */
  positions: number[];
  start: number;
  end: number;
}

const SHELL_OPERATORS = '|;&<>`$';
const ESCAPABLE_IN_DOUBLE_QUOTES = '"\\$`\n';
// Underscores count too, because the guides' own examples have `<task_id>`.
const PLACEHOLDER = /^<[A-Za-z][\w-]*>(?=\s|$)/;

/** Splits a line into words as a shell would, but throws on every unquoted shell operator. */
export function tokenizeCommand(line: string): CommandToken[] {
  const tokens: CommandToken[] = [];
  let index = 0;
  while (index < line.length) {
    if (isBlank(line.charAt(index))) index++;
    else {
      const token = readWord(line, index);
      tokens.push(token);
      index = token.end;
    }
  }
  return tokens;
}

/** Returns the words of the trimmed line without the leading `kx` and slash. */
export function normalizeCommandInput(line: string): CommandToken[] {
  const tokens = tokenizeCommand(line.trim());
  const [first, ...rest] = tokens[0]?.value === 'kx' ? tokens.slice(1) : tokens;
  if (!first) return [];
  if (!first.value.startsWith('/')) return [first, ...rest];
  return [{ ...first, value: first.value.slice(1), positions: first.positions.slice(1) }, ...rest];
}

const isBlank = (character: string) => /\s/.test(character);

function readWord(line: string, start: number): CommandToken {
  const token: CommandToken = { value: '', literal: false, positions: [], start, end: start };
  const append = (position: number) => {
    token.value += line.charAt(position);
    token.positions.push(position);
  };
  let quote: string | undefined;
  let index = start;
  for (; index < line.length; index++) {
    const character = line.charAt(index);
    if (character === '\\' && quote !== "'") {
      if (!quote) markQuoted(token);
      if (++index === line.length) throw new CommandError('unclosedQuote');
      if (quote && !ESCAPABLE_IN_DOUBLE_QUOTES.includes(line.charAt(index))) append(index - 1);
      append(index);
    } else if (quote) {
      if (character === quote) quote = undefined;
      else append(index);
    } else if (character === '"' || character === "'") {
      markQuoted(token);
      quote = character;
    } else if (isBlank(character)) {
      break;
    } else {
      if (SHELL_OPERATORS.includes(character)) throw operatorError(token.value, line.slice(index));
      append(index);
    }
  }
  if (quote) throw new CommandError('unclosedQuote');
  return { ...token, end: index };
}

function markQuoted(token: CommandToken): void {
  if (!token.literal && /^-[A-Za-z]/.test(token.value)) token.shortPrefix ??= token.value.length;
  // Quoting only the value, as in `--content='a b'`, leaves the word a flag.
  if (!/^--?[\w-]+=/.test(token.value)) token.literal = true;
}

function operatorError(wordSoFar: string, remainder: string): CommandError {
  const placeholder = /^(--[\w-]+=)?$/.test(wordSoFar) ? PLACEHOLDER.exec(remainder)?.[0] : undefined;
  return placeholder ? new CommandError('templatePlaceholder', placeholder) : new CommandError('shellSyntax');
}
