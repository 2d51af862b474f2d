/*
 * Checks which edits mergeChanges can combine and which it must report as disputed. The first
 * table merges a, b and sometimes c under a comparison that ignores outer blanks. The second uses
 * the default strict comparison and adds a version that was sent without an answer.
 */
import { expect, test } from 'vitest';
import { mergeChanges } from './merge-changes';

type Fields = Record<string, string>;
const merged = (record: Fields) => ({ ok: true, record });
const disputed = (...fields: string[]) => ({ ok: false, disputed: fields });

test.each<[string, Fields, Fields, object]>([
  ['another field', { a: '1', b: 'theirs' }, { a: 'mine', b: '2' }, merged({ a: 'mine', b: 'theirs' })],
  ['the same field', { a: 'theirs', b: '2' }, { a: 'mine', b: 'mine' }, disputed('a')],
  [
    'the same field in the same way',
    { a: 'new', b: '2' },
    { a: 'new', b: '2' },
    merged({ a: 'new', b: '2' }),
  ],
  ['only the spelling', { a: ' 1 ', b: '2' }, { a: 'mine', b: '2' }, merged({ a: 'mine', b: '2' })],
  [
    'and added a field',
    { a: '1', b: '2', c: '3' },
    { a: '1', b: 'mine' },
    merged({ a: '1', b: 'mine', c: '3' }),
  ],
  ['a field that the user removed', { a: 'theirs', b: '2' }, { b: '2' }, disputed('a')],
  ['nothing where the user removed a field', { a: '1', b: '2' }, { b: '2' }, merged({ b: '2' })],
])('somebody else changed %s', (_, stored, wanted, expected) => {
  const loaded = { a: '1', b: '2' };
  // A removed field gives undefined here, which equals only another missing field, so removals are
  // compared like any other change.
  const isSame = (field: string, a: Fields, b: Fields) => a[field]?.trim() === b[field]?.trim();
  expect(mergeChanges({ loaded, stored, wanted }, isSame)).toEqual(expected);
});

test.each([
  ['arrived, and is changed further', 'sent', 'further', merged({ a: 'further' })],
  ['arrived, and is taken back', 'sent', '1', merged({ a: '1' })],
  ['was replaced by somebody else', 'theirs', 'further', disputed('a')],
])('a change without an answer %s', (_, stored, wanted, expected) => {
  // A stored 'sent' matches one of the user's own versions, so nobody else is blamed, while
  // 'theirs' matches neither and is disputed. Wanting '1' again still differs from 'sent', so it
  // must be written.
  const versions = {
    loaded: { a: '1' },
    sent: [{ a: 'sent' }],
    stored: { a: stored },
    wanted: { a: wanted },
  };
  expect(mergeChanges(versions)).toEqual(expected);
});
