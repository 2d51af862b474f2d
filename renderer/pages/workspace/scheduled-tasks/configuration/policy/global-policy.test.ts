/*
 * Checks the two halves of policy handling: `parseGlobalPolicy`, which reads the frontmatter and
 * throws on the listed variants, and `policyNodeVisibility`, which turns rules into what a path
 * shows as. Invalid documents are made by one text replacement in a valid one, so a failure can be
 * tied to that change. The visibility tests build policies as plain objects and don't go through
 * the parser.
 */
import { expect, test } from 'vitest';
import * as yaml from 'yaml';
import { type GlobalPolicy, type PolicyRule, parseGlobalPolicy } from './global-policy';
import { policyNodeVisibility } from './policy-node-visibility';

/**
 * The replacements below rely on this exact wording. If a text to be replaced is no longer found,
 * the document stays valid and the test fails because nothing is thrown. The opening marker must
 * also stay the very first characters.
 */
const VALID = `---
type: global-access-policy
schema_version: 1
default: deny
rules:
  - effect: allow
    path: memories
    recursive: true
---
Any text.`;

test('a valid policy is read, also with Windows line ends', () => {
  // The result carries only the default and the rules; the type, the schema version and the text
  // after the frontmatter don't appear in it.
  expect(parseGlobalPolicy(VALID.replaceAll('\n', '\r\n'), yaml)).toEqual({
    default: 'deny',
    rules: [{ effect: 'allow', path: 'memories', recursive: true }],
  });
});

// Many of these are valid YAML with the same meaning. For example, `1.0` and `1e0` both load as
// the number 1, so a check of the loaded value alone would miss them. The same holds for anchors,
// tags and merge keys. The last group lists refused path spellings, such as empty or `..`
// segments, wildcards and percent escapes, and paths at or below the reserved names.
test.each([
  ['---\ntype', '--- \ntype'],
  ['---\nAny', 'Any'],
  ['version: 1', 'version: 1.0'],
  ['version: 1', 'version: "1"'],
  ['default: deny', 'default: Allow'],
  ['default: deny', 'default: deny\nother: 1'],
  ['default: deny', 'default: deny\ndefault: allow'],
  ['default: deny', 'default: &name deny'],
  ['default: deny', 'default: !!str deny'],
  ['default: deny', 'default: ! deny'],
  ['default: deny', '&name default: deny'],
  ['default: deny', '<<: { default: deny }'],
  ['default: deny', '__proto__: { default: deny }'],
  ['version: 1', 'version: 18446744073709551617'],
  ['version: 1', 'version: 1e0'],
  ['---\nAny', '...\ndefault: allow\n---\nAny'],
  ['recursive: true', 'recursive: yes'],
  ['path: memories', 'path: 2024'],
  ['path: memories', 'path: "\\x73essions"'],
  ['path: memories', 'path: "a\\0"'],
  ['recursive: true', 'recursive: true\n    other: 1'],
  ...['a/', '/a', 'a//b', 'a/../b', '~/a', ' a', 'a%20b', 'a*', 'sessions/x', 'privacy'].map((path) => [
    'path: memories',
    `path: "${path}"`,
  ]),
])('a policy with %j changed to %j is invalid', (from, to) => {
  expect(() => parseGlobalPolicy(VALID.replace(from, to), yaml)).toThrow(
    'Invalid GLOBAL_POLICY.md frontmatter',
  );
});

// YAML 1.1 reads `yes` as true and `<<` as a merge, so a parser that followed the directive would
// accept both changes.
test.each([
  ['recursive: true', 'recursive: yes'],
  ['default: deny', '<<: { default: deny }'],
])('a directive for YAML 1.1 does not make %j changed to %j valid', (from, to) => {
  const older = VALID.replace('---\n', '---\n%YAML 1.1\n--- # Start\n');
  // The document with the directive must parse unchanged first. That shows the error in the next
  // step comes from the replacement and not from the directive.
  expect(parseGlobalPolicy(older, yaml).default).toBe('deny');
  expect(() => parseGlobalPolicy(older.replace(from, to), yaml)).toThrow('Invalid');
});

const HOME = 'halvet://user/张@a';
const allow = (path: string, recursive = false): PolicyRule => ({ effect: 'allow', path, recursive });
const deny = (path: string, recursive = false): PolicyRule => ({ effect: 'deny', path, recursive });
const closed = (...rules: PolicyRule[]): GlobalPolicy => ({ default: 'deny', rules });
const open = (...rules: PolicyRule[]): GlobalPolicy => ({ default: 'allow', rules });

// In the first row, allowing a/b without `recursive` makes a/b selectable and its parent a mere
// way there, while a/b/c stays hidden. So does a/bc, which shares only leading characters. In the
// third row the plain deny affects a/b itself, so its children stay selectable through the
// recursive allow.
test.each([
  [closed(allow('a/b')), { a: 'navigation', 'a/b': 'selectable', 'a/b/c': 'hidden', 'a/bc': 'hidden' }],
  [closed(allow('a/b'), deny('a/b')), { a: 'hidden', 'a/b': 'hidden' }],
  [closed(allow('a/b', true), deny('a/b')), { a: 'navigation', 'a/b': 'navigation', 'a/b/c': 'selectable' }],
  [open(deny('x')), { x: 'navigation', 'x/y': 'selectable', sessions: 'hidden', 'privacy/a': 'hidden' }],
  [open(deny('x', true)), { x: 'hidden', 'x/y': 'hidden', 'y/../x': 'hidden' }],
])('the policy %j shows %j', (policy, expected) => {
  // The keys of the expected object serve as the paths to test, and the results are put back into
  // the same shape, so a mismatch names its path.
  const seen = Object.keys(expected).map((path) => [
    path,
    policyNodeVisibility(`${HOME}/${path}`, HOME, policy, false),
  ]);
  expect(Object.fromEntries(seen)).toEqual(expected);
});

// The three results in each row stand for the three calls below, in order. The encoded and `~`
// spellings must give the same results as each other, which shows that both are recognised as the
// user's own directory.
test.each([
  ['halvet://user', ['navigation', 'hidden', 'disabled']],
  [HOME, ['navigation', 'hidden', 'hidden']],
  ['halvet://~/memories', ['selectable', 'hidden', 'hidden']],
  [`halvet://user/${encodeURIComponent('张@a')}/memories`, ['selectable', 'hidden', 'hidden']],
  ['halvet://user/other/memories', ['hidden', 'hidden', 'hidden']],
  ['halvet://resources/a', ['selectable', 'selectable', 'selectable']],
])("%s with an open policy, with none, and in another member's task", (path, expected) => {
  expect([
    policyNodeVisibility(path, HOME, open(), false),
    policyNodeVisibility(path, HOME, undefined, false),
    policyNodeVisibility(path, undefined, undefined, true),
  ]).toEqual(expected);
});
