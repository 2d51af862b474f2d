/*
 * Checks the rules of the search that need no rendering: how filters become a request body, which
 * scopes a root offers, and how hits are merged, classified and named. Raw server answers pass
 * through parseSearchResult first, so several cases cover the parser and the merge together.
 */
import { parseSearchResult } from '@workspace-ui/server/search';
import { expect, test } from 'vitest';
import {
  adaptFiltersToMode,
  buildSearchBody,
  EMPTY_FILTERS,
  type SearchFilters,
  searchScopeRoots,
  toggleScope,
} from './search-filters';
import { describeHit, isDirectoryHit, mergeSearchHits } from './search-result';

/**
 * Holds two scopes, a level and a date, so that a mode which can't take them all has something to
 * drop.
 */
const FILTERS: SearchFilters = {
  ...EMPTY_FILTERS,
  scopes: ['halvet://a', 'halvet://b'],
  levels: [0],
  timeField: 'created_at',
  since: '2025-01-02',
};

test.each([
  ['find', { ...EMPTY_FILTERS, timeField: 'created_at' }, { query: 'x', limit: 20, target_uri: 'halvet://' }],
  [
    'search',
    FILTERS,
    {
      query: 'x',
      limit: 20,
      target_uri: FILTERS.scopes,
      level: [0],
      since: '2025-01-02',
      time_field: 'created_at',
    },
  ],
  ['grep', FILTERS, { pattern: 'x', node_limit: 256, uri: 'halvet://a', case_insensitive: false }],
  ['glob', EMPTY_FILTERS, { pattern: '**/x', node_limit: 256, uri: 'halvet://' }],
] as const)('the request of %s', (mode, filters, expected) => {
  // The blanks around x check the trimming. toEqual ignores members that are undefined, which is
  // why the find row needn't list level or since; a strict comparison would fail.
  expect(buildSearchBody(mode, ' x ', adaptFiltersToMode(filters, mode), 'halvet://')).toEqual(expected);
});

test.each([
  ['grep', { matches: [{ uri: 'a' }] }, { node_limit: 2 }, false],
  ['grep', { matches: [{ uri: 'a' }], limit_reached: true }, { node_limit: 2 }, true],
  ['grep', { matches: [], candidate_limit_reached: true }, { node_limit: 2 }, true],
  ['glob', { matches: ['a', 'b'] }, { node_limit: 2 }, true],
  ['find', { resources: [{ uri: 'a' }], memories: [{ uri: 'b' }] }, { limit: 2 }, true],
  ['find', { resources: [{ uri: 'a' }] }, { limit: 2 }, false],
] as const)('%s with the result %j for %j has more: %s', (mode, result, limits, expected) => {
  // The last two rows differ in the total over all groups: one resource and one memory reach the
  // limit of 2, one resource alone doesn't.
  expect(parseSearchResult(mode, result, limits).hasMore).toBe(expected);
});

// The rows cover a root inside a default scope, which is offered itself without its trailing
// slash, a root above one, which offers that default scope, and a root unrelated to them all,
// which offers none.
test.each([
  ['halvet://resources/docs/', ['halvet://resources/docs']],
  ['halvet://agent', ['halvet://agent/skills']],
  ['halvet://session', []],
])('the scopes offered under %s', (root, expected) => expect(searchScopeRoots(root)).toEqual(expected));

// An explicit isDir wins over the level, as the last two rows show with the same URI and level.
test.each([
  [{ uri: 'halvet://a/docs', level: 1 }, true],
  [{ uri: 'halvet://a/docs/.overview.md', level: 1 }, false],
  [{ uri: 'halvet://a/docs', level: 2 }, false],
  [{ uri: 'halvet://a/docs', level: 2, isDir: true }, true],
])('%j is a directory: %s', (hit, expected) => expect(isDirectoryHit(hit)).toBe(expected));

test('choosing a directory replaces the chosen ones below it', () => {
  expect(toggleScope(['halvet://a/b', 'halvet://ab'], 'halvet://a', true)).toEqual([
    'halvet://ab',
    'halvet://a',
  ]);
});

test('a URI found twice is listed once, with its best score and any abstract', () => {
  const result = parseSearchResult('find', {
    resources: [{ uri: 'a', score: 0.7 }, { score: 1 }],
    memories: [
      { uri: 'a', score: 0.4, abstract: ' About a ' },
      { uri: 'b', score: 0.9 },
    ],
  });
  // The entry without a URI is gone despite its score of 1. For a, 0.7 beats 0.4, so the resource
  // is kept and borrows the memory's abstract.
  expect(mergeSearchHits(result)).toMatchObject([
    { uri: 'b' },
    { uri: 'a', contextType: 'resource', abstract: 'About a' },
  ]);
});

test('each matching line of a file is a hit, named with its directory', () => {
  const uri = 'halvet://resources/a/b%20b/c.md';
  const hits = mergeSearchHits(
    parseSearchResult('grep', {
      matches: [
        { uri, line: 12 },
        { uri, line: 3 },
      ],
    }),
  );
  expect(hits.map(describeHit)).toEqual([
    { name: 'b b/c.md:12', location: 'halvet://resources/.../c.md' },
    { name: 'b b/c.md:3', location: 'halvet://resources/.../c.md' },
  ]);
});
