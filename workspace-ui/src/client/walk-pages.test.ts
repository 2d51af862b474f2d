import { expect, test } from 'vitest';
import { walkPages } from './walk-pages';

const read = async (pages: string[][], listing?: string) => {
  const offsets: number[] = [];
  const found: string[][] = [];
  const walk = walkPages({
    pageSize: 200,
    listing,
    keyOf: (entry: string) => entry,
    readPage: async (offset) => {
      offsets.push(offset);
      const page = offset / 200;
      // The last page is repeated by a server that doesn't know offsets.
      return {
        entries: pages[page] ?? pages.at(-1)!,
        hasMore: page < pages.length - 1 || pages.length === 1,
      };
    },
  });
  for await (const entries of walk) found.push(entries);
  return { offsets, found };
};

test('offsets follow the size asked for, and an entry that moved comes once', async () => {
  expect(await read([['a', 'b'], ['b', 'c'], ['d']])).toEqual({
    offsets: [0, 200, 400],
    found: [['a', 'b'], ['c'], ['d']],
  });
});

test('a server that repeats its page is an error where it is named, and the end elsewhere', async () => {
  await expect(read([['a']], 'Directory listing')).rejects.toThrow('Directory listing did not advance');
  expect((await read([['a']])).found).toEqual([['a']]);
});
