/*
 * Turns the words of a command into a record of checked values. The main loop takes words off a
 * queue and hands each to the flag reader or the next open positional, and both store through
 * `validateArgumentValue`. Only when the queue is empty are the collected rest words stored,
 * defaults filled in and missing arguments refused.
 */
import type { ArgumentSpec, ParsedArguments } from './argument-spec';
import { CommandError } from './command-error';
import { isFlagToken, readFlags, takeFlagValue } from './flag-tokens';
import type { CommandToken } from './tokenize-command';
import { validateArgumentValue } from './validate-argument-value';

/** Sees each value before it is checked. `offset` is where the text begins in the token's value. */
export type ValueObserver = (spec: ArgumentSpec, text: string, token: CommandToken, offset: number) => void;

/** Matches the words after a command's name against its specs. Throws a `CommandError` at the first fault. */
export function parseCommandArguments(
  tokens: readonly CommandToken[],
  positional: readonly ArgumentSpec[],
  flags: readonly ArgumentSpec[] = [],
  observe?: ValueObserver,
): ParsedArguments {
  const parsed: ParsedArguments = {};
  // A copy, because flags also take their values from this queue, while `phraseWith` needs the
  // full list.
  const words = [...tokens];
  const openPositionals = [...positional];
  const restWords: string[] = [];

  const store = (spec: ArgumentSpec, text: string, written = spec.name) => {
    // Hands over the value already stored under this key, so that lists can grow and other repeats
    // are noticed.
    parsed[keyOf(spec)] = validateArgumentValue(spec, text, parsed[keyOf(spec)], written);
  };

  const takeFlags = (token: CommandToken) => {
    for (const { spec, written, inlineStart, isLast } of readFlags(token.value, flags)) {
      const inline = inlineStart === undefined ? undefined : token.value.slice(inlineStart);
      const { text, consumed } = takeFlagValue(spec, inline, words[0], written, flags);
      const holder = consumed ? words.shift()! : token;
      // Must come before `store`, which may throw: `collectUriArguments` keeps URIs from a value
      // that is then refused. For `-n5` the holder is the flag's word and the offset 2; for `-n 5`
      // it is the next word and 0.
      if (isLast) observe?.(spec, text, holder, inlineStart ?? 0);
      store(spec, text, written);
    }
  };

  const takePositional = (token: CommandToken) => {
    const [spec] = openPositionals;
    if (!spec) throw new CommandError('unexpectedArgument', phraseWith(token, tokens));
    if (spec.rest) {
      // The spec stays open, so later words land here too, even with flags between them.
      restWords.push(token.value);
      return;
    }
    openPositionals.shift();
    observe?.(spec, token.value, token, 0);
    store(spec, token.value);
  };

  let acceptsFlags = true;
  for (let token = words.shift(); token; token = words.shift()) {
    // Only the first unquoted `--` is dropped; a second one is an ordinary word.
    if (acceptsFlags && !token.literal && token.value === '--') acceptsFlags = false;
    else if (acceptsFlags && isFlagToken(token, flags)) takeFlags(token);
    else takePositional(token);
  }
  if (restWords.length) store(openPositionals[0]!, restWords.join(' '));

  for (const spec of positional) fillAbsent(parsed, spec, spec.optional ? undefined : spec.name);
  for (const spec of flags) fillAbsent(parsed, spec, spec.required ? `--${spec.name}` : undefined);
  return parsed;
}

/** Curly quotes don't join words, so a phrase in them is reported whole instead of from its second word on. */
function phraseWith(token: CommandToken, tokens: readonly CommandToken[]): string {
  const index = tokens.indexOf(token);
  // With one positional, `“a b c”` fails at `b`: start is 0 and end 2, so the whole phrase is
  // reported. In `“a” b` the phrase ends before `b`, which is reported alone.
  const start = tokens.findLastIndex(({ value }, i) => i <= index && /^[“‘]/.test(value));
  const end = tokens.findIndex(({ value }, i) => i >= start && /[”’]$/.test(value));
  if (start < 0 || end < index) return token.value;
  return tokens
    .slice(start, end + 1)
    .map(({ value }) => value)
    .join(' ');
}

const keyOf = (spec: ArgumentSpec) => spec.valueKey ?? spec.name;

/**
 * A required argument throws even if its spec has a default. An optional one without a default
 * leaves no key in the record.
 */
function fillAbsent(parsed: ParsedArguments, spec: ArgumentSpec, requiredAs?: string): void {
  if (parsed[keyOf(spec)] !== undefined) return;
  if (requiredAs) throw new CommandError('missingArgument', requiredAs);
  if (spec.defaultValue !== undefined) parsed[keyOf(spec)] = spec.defaultValue;
}
