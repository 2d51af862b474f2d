/*
 * Exercises the helpers that trim, compare, validate, display and find resource addresses, and the
 * two pack checks. Most tests are tables of an input and its expected result, where undefined
 * stands for a rejected input. The helpers are called directly and share no state, so the tests
 * can run in any order.
 */
import { uriBaseName } from '@shared/slash-paths';
import { expect, test } from 'vitest';
import { childDirectoryUri } from './child-directory';
import { displayHalvetUri, uriDisplayName } from './display-uri';
import { findAddresses } from './find-addresses';
import {
  canonicalHalvetUri,
  decodedResourceUri,
  expandHomeAlias,
  isHomeUserPair,
  isSystemScopeUri,
  parentHalvetUri,
  parseHalvetUri,
  trimResourceUri,
  userRootUri,
  validResourceUri,
} from './halvet-uri';
import { hasZipMagic, isPackFileName } from './pack-file';

// Only the exact root keeps its slashes: with a third slash it is no longer the root, and all
// three go.
test.each([
  ['halvet://', 'halvet://'],
  ['halvet://resources//', 'halvet://resources'],
  ['halvet:///', 'halvet:'],
])('%s without the slashes at its end is %s', (uri, expected) => expect(trimResourceUri(uri)).toBe(expected));

// "~other" is a name of its own and not the alias. Without a known home the alias stays, but the
// trailing slash still goes.
test.each([
  ['halvet://~/skills/', 'halvet://user/u1', 'halvet://user/u1/skills'],
  ['halvet://~/skills/', undefined, 'halvet://~/skills'],
  ['halvet://~other', 'halvet://user/u1', 'halvet://~other'],
  ['halvet://resources/', 'halvet://user/u1', 'halvet://resources'],
])('the home in %s, being %s, gives %s', (uri, home, expected) =>
  expect(expandHomeAlias(uri, home)).toBe(expected),
);

test('a home and a user address may be one place, in either order', () => {
  expect(isHomeUserPair('halvet://~/a', 'halvet://user/u1')).toBe(true);
  expect(isHomeUserPair('halvet://user/u1', 'halvet://~')).toBe(true);
  expect(isHomeUserPair('halvet://~', 'halvet://users/u1')).toBe(false);
  expect(isHomeUserPair('halvet://~', 'halvet://~')).toBe(false);
});

test('only a slash in a user id is encoded', () => {
  expect(userRootUri(' 张 三@a/b ')).toBe('halvet://user/张 三@a%2Fb');
});

// The escaped slash stays escaped, in upper case, because decoding it would split one name into
// two. "100%" is malformed as an encoding and is kept as it is.
test('an address from a text is compared decoded, but for slashes inside a name', () => {
  expect(decodedResourceUri('halvet://resources/a%20b%2fc/')).toBe('halvet://resources/a b%2Fc');
  expect(decodedResourceUri('halvet://resources/100%')).toBe('halvet://resources/100%');
});

// "%4D" decodes to "M", and the comparison ignores case. "%zz" can't be decoded, so it remains the
// first segment and "system" after it doesn't count.
test.each([
  ['halvet://system', true],
  [' HALVET://SYSTE%4D/compile ', true],
  ['halvet://systems', false],
  ['halvet://%zz/system', false],
  ['halvet://', false],
])('%s is a system address: %s', (uri, expected) => expect(isSystemScopeUri(uri)).toBe(expected));

// Blanks are allowed inside a halvet address but not directly after its slashes, and nowhere
// inside a web address.
test.each([
  [' halvet://resources/a b ', 'halvet://resources/a b'],
  ['halvet://', 'halvet://'],
  ['halvet:// a', undefined],
  ['halvet://a\nb', undefined],
  ['halvet://a\u2028b', undefined],
  ['HTTPS://host/a', 'HTTPS://host/a'],
  ['https://host/a b', undefined],
  ['javascript:alert(1)', undefined],
  [undefined, undefined],
])('a link to %j leads to %j', (value, expected) => expect(validResourceUri(value)).toBe(expected));

test.each([
  ['（halvet://r/支付回调.md）已更新', ['r/支付回调.md']],
  ['见halvet://r/a.md、halvet://r/b.md：都好', ['r/a.md', 'r/b.md']],
  ['“halvet://r/a.md”与《halvet://r/b》', ['r/a.md', 'r/b']],
  ['halvet://r/报告（终稿）.md，halvet://r/a(1).md', ['r/报告（终稿）.md', 'r/a(1).md']],
  ['halvet://r/报告（终稿） halvet://r/a.md（新）', ['r/报告（终稿）', 'r/a.md']],
  ['halvet://r/报告：终稿.md halvet://r/张三、李四.md', ['r/报告：终稿.md', 'r/张三、李四.md']],
  ['halvet://r/wiki：目录、halvet://r/v1.2/甲、乙/丙.md', ['r/wiki', 'r/v1.2/甲、乙/丙.md']],
  ['halvet://r/wiki（见上文，halvet://r/a.md已更新', ['r/wiki', 'r/a.md']],
  ['halvet://r/Node.js教程 halvet://user/a:b/c?d', ['r/Node.js教程', 'user/a:b/c?d']],
  ['(kx read halvet://r/a.md); kx ls halvet://r/b; [halvet://r/c].', ['r/a.md', 'r/b', 'r/c']],
  ['kx read "halvet://r/Ferry terms.md" | wc; say "halvet://r/a.md is new"', ['r/Ferry terms.md', 'r/a.md']],
  ['halvet:// and halvet://, halvet://r/a, or halvet://r/b!', ['r/a', 'r/b']],
  ['[terms](<halvet://r/Terms for x.md>), [b](halvet://r/b.md).', ['r/Terms for x.md', 'r/b.md']],
])('the resources in %j', (text, paths) => {
  expect(findAddresses(text).map(({ uri }) => uri)).toEqual(paths.map((path) => `halvet://${path}`));
});

// A halvet address would stop at the next scheme, but a web address may carry one in its query.
// The "、" at 39 ends the first address because it follows ".md".
test('web addresses end by the same rules, and may hold another address', () => {
  const text = 'https://a.test:80/b_(c)?d=halvet://e.md、HTTP://f.test。';
  expect(findAddresses(text)).toEqual([
    { start: 0, end: 39, uri: 'https://a.test:80/b_(c)?d=halvet://e.md' },
    { start: 40, end: 53, uri: 'HTTP://f.test' },
  ]);
});

test('an address with quotes or angle brackets is none', () => {
  expect(parseHalvetUri(' halvet://a/b c ')).toBe('halvet://a/b c');
  for (const value of ['halvet://', 'halvet://a"b', 'halvet://<a>', 'https://a', 7])
    expect(parseHalvetUri(value)).toBeUndefined();
});

test('typed addresses get one spelling, and know their parent', () => {
  expect(canonicalHalvetUri(' HALVET:///a//b/ ')).toBe('halvet://a/b');
  expect(canonicalHalvetUri('/a/')).toBe('halvet://a');
  expect(parentHalvetUri('halvet://a/b')).toBe('halvet://a');
  expect(parentHalvetUri('halvet://a')).toBe('halvet://');
  expect(parentHalvetUri('halvet://')).toBeUndefined();
});

// "%2F" and "%3f" stay encoded, each in its own case, since a decoded slash or question mark would
// change what the address means.
test('an address is shown readable, but never as another address', () => {
  expect(displayHalvetUri('halvet://资/%E6%96%87%20a%2Fb%3f%zz')).toBe('halvet://资/文 a%2Fb%3f%zz');
  expect(displayHalvetUri('https://a/%20')).toBe('https://a/%20');
  expect(uriBaseName('halvet://a/b%20c//')).toBe('b%20c');
  expect(uriDisplayName('halvet://a/b%20c')).toBe('b c');
});

// Rows without a third value must throw. One slash at the parent's end is dropped, but a second
// leaves an empty segment. "100% #1" passes as a parent, because those characters are forbidden
// only in the new name.
test.each([
  ['halvet://a/', 'new', 'halvet://a/new'],
  ['halvet://a', '新 目录', 'halvet://a/新 目录'],
  ['halvet://', 'new'],
  ['halvet://a//', 'new'],
  ['halvet://a/..', 'new'],
  ['halvet://100% #1', 'new', 'halvet://100% #1/new'],
  ['https://a', 'new'],
  ['halvet://a', ''],
  ['halvet://a', ' new'],
  ['halvet://a', '..'],
  ['halvet://a', 'b/c'],
  ['halvet://a', 'b?c'],
  ['halvet://a', 'b\u0007'],
])('the directory %j with the child %j', (parent, name, expected?: string) => {
  if (expected) expect(childDirectoryUri(parent, name)).toBe(expected);
  else expect(() => childDirectoryUri(parent, name)).toThrow('directoryNameInvalid');
});

test('a pack is known by its name, and by its first bytes', async () => {
  expect(isPackFileName('a.KXPACK')).toBe(true);
  expect(isPackFileName('a.kxpack.txt')).toBe(false);
  expect(await hasZipMagic(new Blob([Uint8Array.of(0x50, 0x4b, 3, 4, 9)]))).toBe(true);
  // Two bytes leave the third and fourth undefined, so a file that is too short fails without an
  // error.
  expect(await hasZipMagic(new Blob(['PK']))).toBe(false);
});
