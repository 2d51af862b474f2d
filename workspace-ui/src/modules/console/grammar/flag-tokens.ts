import type { ArgumentSpec } from './argument-spec';
import { CommandError } from './command-error';
import type { CommandToken } from './tokenize-command';
import { isBooleanText } from './validate-argument-value';

/** One flag found in a word. */
export interface WrittenFlag {
  spec: ArgumentSpec;
  written: string;
  /** Where the flag's value begins, if it is in the same word. */
  inlineStart?: number;
  /** False for a boolean in the middle of a cluster such as `-rs`. */
  isLast: boolean;
}

const findFlag = (flags: readonly ArgumentSpec[], written: string): ArgumentSpec | undefined =>
  flags.find(
    ({ name, alias, aliases }) => written === `--${name}` || written === alias || aliases?.includes(written),
  );

export function isFlagToken(
  { value, literal, shortPrefix = 0 }: CommandToken,
  flags: readonly ArgumentSpec[],
): boolean {
  if (!literal) return /^-[-A-Za-z]/.test(value);
  // A quoted word is a flag only if its unquoted start is a known cluster that takes the rest as its value.
  for (let index = 1; index < shortPrefix; index++) {
    const spec = findFlag(flags, `-${value[index]}`);
    if (!spec) return false;
    if (endsCluster(spec, value, index + 1)) return true;
  }
  return false;
}

/** Yields the flags of a flag word: one for `--name`, or one for each letter of a cluster. */
export function* readFlags(word: string, flags: readonly ArgumentSpec[]): Generator<WrittenFlag> {
  const known = (written: string) => {
    const spec = findFlag(flags, written);
    if (!spec) throw new CommandError('unexpectedArgument', word);
    return { spec, written };
  };
  if (word.startsWith('--')) {
    const equals = word.indexOf('=');
    if (equals < 0) yield { ...known(word), isLast: true };
    else yield { ...known(word.slice(0, equals)), inlineStart: equals + 1, isLast: true };
    return;
  }
  for (let next = 2; next <= word.length; next++) {
    const flag = known(`-${word[next - 1]}`);
    if (endsCluster(flag.spec, word, next)) {
      const inlineStart = word[next] === '=' ? next + 1 : next;
      yield { ...flag, inlineStart: next < word.length ? inlineStart : undefined, isLast: true };
      return;
    }
    yield { ...flag, isLast: false };
  }
}

/** Returns a flag's value text, and whether that is the following word. */
export function takeFlagValue(
  spec: ArgumentSpec,
  inline: string | undefined,
  next: CommandToken | undefined,
  written: string,
  flags: readonly ArgumentSpec[],
): { text: string; consumed: 0 | 1 } {
  if (inline !== undefined) {
    if (spec.kind === 'boolean') throw new CommandError('unexpectedArgument', `${written}=${inline}`);
    return { text: inline, consumed: 0 };
  }
  if (spec.kind === 'boolean') return { text: 'true', consumed: 0 };
  if (spec.kind === 'boolean-or-json') {
    const isValue = next && (isBooleanText(next.value) || next.value.trimStart().startsWith('{'));
    return isValue ? { text: next.value, consumed: 1 } : { text: 'true', consumed: 0 };
  }
  if (!next || isFlagToken(next, flags)) throw new CommandError('missingValue', written);
  return { text: next.value, consumed: 1 };
}

const endsCluster = (spec: ArgumentSpec, word: string, next: number) =>
  spec.kind !== 'boolean' || next === word.length || word[next] === '=';
