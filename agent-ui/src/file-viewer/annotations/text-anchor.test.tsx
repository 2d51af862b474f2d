/*
 * Checks on small detached trees that ranges, offsets and anchors lead back to each other, and
 * that matches are given as offsets of the unchanged text.
 */
import { buildTextIndex } from '@agent-ui/text-offsets/text-index';
import { expect, test } from 'vitest';
import { rangeFromSourceOffsets, rangeFromTextOffsets, sourceOffsetsOfRange } from './dom-text';
import { createMatcher } from './find-matches';
import { createTextAnchor, resolveTextAnchor } from './text-anchor';

const rootOf = (innerHTML: string) => Object.assign(document.createElement('div'), { innerHTML });

test('line numbers and style sheets are not text', () => {
  expect(buildTextIndex(rootOf('<style>p{}</style><i aria-hidden="true">1</i>a<b>b</b>')).text).toBe('ab');
});

// The paragraphs cover the source characters 0 to 5 and 7 to 8, so 6 belongs to neither, as a line
// break would. The range 3 to 7 fails because its last character is 6, and 6 to 8 because its
// first one is.
test.each([
  [3, 6, true],
  [3, 8, true],
  [3, 7, false],
  [6, 8, false],
])('the source range %i to %i resolves: %s', (start, end, resolves) => {
  const root = rootOf('<p data-source-start="0">abc<b>def</b></p><p data-source-start="7">gh</p>');
  const range = rangeFromSourceOffsets(root, start, end);
  expect(range && sourceOffsetsOfRange(root, range)).toEqual(resolves ? { start, end } : undefined);
});

test('an anchor is found by its path, then by its context, and else not at all', () => {
  const root = rootOf('<p>Piers</p><p>The first ferry leaves</p>');
  // The root's text is `PiersThe first ferry leaves`, where 9 to 20 is `first ferry`. Within the
  // second paragraph the same words are at 4 to 15.
  const anchor = createTextAnchor(root, rangeFromTextOffsets(root, 9, 20)!)!;
  expect(anchor).toMatchObject({ xpath: './p[2]', startOffset: 4, endOffset: 15 });
  expect(String(resolveTextAnchor(root, anchor))).toBe('first ferry');
  // There is no `p` here, so the context decides: `PiersThe ` ends at 9 and ` leaves` follows at
  // 18.
  expect(String(resolveTextAnchor(rootOf('<h1>Piers</h1>The last boat leaves'), anchor))).toBe('last boat');
  expect(resolveTextAnchor(rootOf('Something else'), anchor)).toBeUndefined();
});

test.each([
  ['aa', 'aaaa', [0, 2]],
  ['A.(', 'ab( a.(', [4]],
  ['x', 'İİx', [2]],
])('searching %s in %s', (query, text, starts) => {
  expect(createMatcher(query)(text).map(({ start }) => start)).toEqual(starts);
});
