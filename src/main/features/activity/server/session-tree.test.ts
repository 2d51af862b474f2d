import { type ServerAccess, TargetServer } from '@main/features/workbench-auth/target-server';
import type { ProxyFetchRequest } from '@shared/proxy';
import { fake } from '@testing/fake';
import { expect, test } from 'vitest';
import { fetchRemoteSessionDirs } from './session-tree';

const OWN = 'halvet://~/sessions';
const ADA = 'halvet://user/ada/sessions';

/** A fake server that returns the pages in order. A number is an HTTP status. */
function serverOf(...pages: unknown[]) {
  const offsets: (string | null)[] = [];
  const proxyFetch = async ({ path }: ProxyFetchRequest) => {
    offsets.push(new URL(path, 'http://server').searchParams.get('offset'));
    const page = pages[offsets.length - 1] ?? 500;
    const status = typeof page === 'number' ? page : 200;
    return {
      status,
      statusText: '',
      headers: {},
      bodyText: typeof page === 'string' ? page : JSON.stringify(page),
    };
  };
  return { offsets, server: new TargetServer(fake<ServerAccess>({ proxyFetch }), 'ada') };
}

const page = (has_more: boolean, ...names: string[]) => ({
  status: 'ok',
  result: names.map((name) => ({ rel_path: name, isDir: true })),
  has_more,
});
const noSessions = { status: 'error', error: { code: 'NOT_FOUND', message: 'gone' } };

test.each<[string, unknown[], string[], boolean, number]>([
  ['two pages', [page(true, 'a', 'b'), page(false, 'c')], ['a', 'b', 'c'], false, 60_000],
  ['a server without sessions', [404], [], false, 60_000],
  ['the same, as an envelope', [noSessions], [], false, 60_000],
  ['a server that ignores the offset', [page(true, 'a'), page(true, 'a')], ['a'], true, 60_000],
  ['a page that promises more than there is', [page(true)], [], true, 60_000],
  ['a second page that fails', [page(true, 'a'), 500], ['a'], true, 10_000],
  ['a first page that fails', [500], [], false, 10_000],
  ['a page that is no response', ['<html>'], [], false, 10_000],
])('the sessions of a server: %s', async (_, pages, ids, hasMore, lifetimeMs) => {
  const { value, ...response } = await fetchRemoteSessionDirs(serverOf(...pages).server);
  expect({ ids: [...value.sessionDirs.keys()], hasMore: value.hasMore, ...response }).toEqual({
    ids,
    hasMore,
    lifetimeMs,
  });
});

test('rows name sessions in several ways, and an address with its user is the better one', async () => {
  const rows = [
    { uri: `${OWN}/one/`, isDir: true },
    { uri: `${ADA}/one` },
    { uri: `${ADA}/two/history` },
    { uri: `${OWN}/two` },
    { name: 'three', is_dir: true },
    { name: 'notes.md', isDir: false },
    { name: '.hidden' },
    { uri: 'halvet://resources/x' },
    'four',
  ];
  const { server, offsets } = serverOf({ items: rows, hasMore: true }, page(false));
  const { value } = await fetchRemoteSessionDirs(server);
  expect([...value.sessionDirs]).toEqual([
    ['one', `${ADA}/one`],
    ['two', `${ADA}/two`],
    ['three', `${OWN}/three`],
  ]);
  expect(offsets).toEqual([null, '9']);
});
