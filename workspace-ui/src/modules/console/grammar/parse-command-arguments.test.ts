/*
 * Tests the command grammar from the typed line to the stored values. Most tables send a line
 * through `parse`, which tokenizes it and matches it against the shared specs, and compare the
 * values or the error. The last two tests cover the callers that build on the same parser: the
 * search for URIs and the recognition of the clear command.
 */
import { expect, test } from 'vitest';
import type { ArgumentSpec } from './argument-spec';
import { collectUriArguments } from './collect-uri-arguments';
import { isClearCommand } from './is-clear-command';
import { parseCommandArguments } from './parse-command-arguments';
import { tokenizeCommand } from './tokenize-command';

/**
 * A single optional word: lines with only flags pass, and a second word is refused.
 */
const POSITIONAL: ArgumentSpec[] = [{ name: 'word', optional: true }];
/**
 * Neither integer kind sets a `min`, so the default of 0 applies and `--limit -1` fails.
 */
const FLAGS: ArgumentSpec[] = [
  { name: 'r', alias: '-r', kind: 'boolean' },
  { name: 's', alias: '-s', kind: 'boolean' },
  { name: 'text', alias: '-p' },
  { name: 'count', alias: '-n', aliases: ['--limit'], kind: 'integer' },
  { name: 'from', alias: '-f', kind: 'uri-list' },
  { name: 'in', kind: 'uri-or-list' },
  { name: 'level', kind: 'integer-list', max: 2 },
  { name: 'telemetry', kind: 'boolean-or-json' },
];
const parse = (line: string) => parseCommandArguments(tokenizeCommand(line), POSITIONAL, FLAGS);

// In `-rsn5` the booleans `r` and `s` let the cluster go on, and `n` takes the remaining `5`.
// Repeated lists merge without duplicates in order of first appearance, so `[0,2]` and `1,2` give
// 0, 2, 1.
test.each([
  ["-p'a b'", { text: 'a b' }],
  ["-rp'a b'", { r: true, text: 'a b' }],
  ["--text='a | b'", { text: 'a | b' }],
  ["'--text=a'", { word: '--text=a' }],
  ["'--' -r", { word: '--', r: true }],
  ['-- --text', { word: '--text' }],
  ["''", { word: '' }],
  ['--text=', { text: '' }],
  ["--text '-x' -5", { text: '-x', word: '-5' }],
  [String.raw`"a\nb\"c"`, { word: String.raw`a\nb"c` }],
  [String.raw`a\ b --text 'c\d'`, { word: 'a b', text: String.raw`c\d` }],
  ['-rsn5', { r: true, s: true, count: 5 }],
  ['-n=5', { count: 5 }],
  ['--from halvet://a --from halvet://b,halvet://a', { from: ['halvet://a', 'halvet://b'] }],
  ['--in halvet://a', { in: 'halvet://a' }],
  ['--in halvet://a --in halvet://b', { in: ['halvet://a', 'halvet://b'] }],
  ['--level [0,2] --level 1,2', { level: [0, 2, 1] }],
  ['--telemetry data', { telemetry: true, word: 'data' }],
  [`--telemetry '{"summary":true}'`, { telemetry: { summary: true } }],
])('parses %s', (line, parsed) => expect(parse(line)).toEqual(parsed));

// `-1` counts as a value because a flag needs a letter or second hyphen after the first one. The
// error then names the spec, `count`, and not the spelling `--limit`.
test.each([
  ['a | b', 'shellSyntax', undefined],
  ['$HOME', 'shellSyntax', undefined],
  ['<name>x', 'shellSyntax', undefined],
  ['--text=<name>', 'templatePlaceholder', '<name>'],
  ['<task_id>', 'templatePlaceholder', '<task_id>'],
  ['"a', 'unclosedQuote', undefined],
  ['a\\', 'unclosedQuote', undefined],
  ['-rr', 'duplicateArgument', '-r'],
  ['-rx', 'unexpectedArgument', '-rx'],
  ['--r=true', 'unexpectedArgument', '--r=true'],
  ['a b', 'unexpectedArgument', 'b'],
  ['“a b c”', 'unexpectedArgument', '“a b c”'],
  ['“a” b', 'unexpectedArgument', 'b'],
  ['--text -r', 'missingValue', '--text'],
  ['--limit -1', 'invalidArgument', 'count: -1'],
  ['--level 3', 'invalidArgument', 'level: 3'],
  ['--from halvet://', 'expectedUri', 'halvet://'],
])('refuses %s', (line, code, value) => {
  expect(() => parse(line)).toThrow(expect.objectContaining({ code, value }));
});

test.each([
  ['a \\\n --text b', '未知参数：反斜杠后的换行（请把命令写在一行内）'],
  ['“a b”', '未知参数：“a b”（请使用英文直引号）'],
])('says how to write %j instead', (line, message) => expect(() => parse(line)).toThrow(message));

// In the second row the comma leaves an empty item. Its refusal ends the parse, but the observer
// has already seen the first URI. The third row keeps its backslash because ranges refer to the
// line as typed.
test.each([
  ["--from 'halvet://a, halvet://b'", ['halvet://a', 'halvet://b']],
  ['--from halvet://a, halvet://b', ['halvet://a']],
  ["-rf'halvet://a b' --in=halvet://c\\ d --unknown", ['halvet://a b', 'halvet://c\\ d']],
  ['--text halvet://a', []],
])('finds the characters of the URIs in %s', (line, spellings) => {
  expect(
    collectUriArguments(line, POSITIONAL, FLAGS).map(({ start, end }) => line.slice(start, end)),
  ).toEqual(spellings);
});

test('recognises the clear command in each spelling', () => {
  const lines = ['clear', 'kx clear', '/clear', 'clear --'];
  // The three added lines must drop out: one has an extra word, one differs in case and one has an
  // unclosed quote.
  expect([...lines, 'clear now', 'Clear', 'clear "'].filter(isClearCommand)).toEqual(lines);
});
