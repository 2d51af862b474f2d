import { FakeTreeServer, ok } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { listExperienceLinks } from './experiences';
import { sniffImageType } from './file-types';
import {
  deleteResource,
  findCompileTarget,
  listVersionableFiles,
  lookAt,
  statCanonicalResource,
} from './files';
import { normalizeTimestamp } from './normalize-timestamp';
import { isEditableTextFile, isExperienceFile, isMemoryUri, isPackableUri } from './path-rules';

test.each([
  [
    isEditableTextFile,
    ['resources/notes.MD', '~/a.jsonl'],
    ['resources/a.csv', 'system/a.md', 'resources/.abstract.md'],
  ],
  [
    isMemoryUri,
    ['~/memories/a.md', 'user/u/peers/p/memories/'],
    ['user/memories', 'resources/u/memories/a.md'],
  ],
  [
    isExperienceFile,
    ['~/memories/experiences/a.MD'],
    ['~/memories/Experiences/a.md', '~/memories/experiences/x/a.md'],
  ],
  [
    isPackableUri,
    ['resources/', '~/a'],
    ['Resources', 'agent/skills', 'resources/.watch_tasks.json.bak', '~/.relations.json'],
  ],
])('path rule %#', (rule, accepted, refused) => {
  expect([...accepted, ...refused].filter((path) => rule(`halvet://${path}`))).toEqual(accepted);
});

test.each([
  [1700000000, '2023-11-14T22:13:20.000Z'],
  ['1700000000000', '2023-11-14T22:13:20.000Z'],
  ['2023-11-14T22:13:20Z', '2023-11-14T22:13:20.000Z'],
  [0, undefined],
  [' ', undefined],
  ['soon', undefined],
])('the time %j is %s', (value, expected) => expect(normalizeTimestamp(value)).toBe(expected));

test.each([
  ['text/plain', 'image/png', 'image/svg+xml'],
  ['image/jpeg; q=1', 'image/png', 'image/jpeg'],
  ['text/plain', 'application/pdf', 'application/pdf'],
])('an SVG sent as %s under a name of %s is %s', async (type, expected, result) => {
  const file = new Blob(['<?xml version="1.0"?>\n<!-- a -->\n<svg></svg>'], { type });
  expect((await sniffImageType(file, expected)).type).toBe(result);
});

test('the search for a compile target asks each level once, and never the root', async () => {
  const server = new FakeTreeServer(['resources/a/b.md']);
  const known = { uri: 'halvet://resources/a/b.md', tags: [] };
  expect(await findCompileTarget(server.client, known.uri, {}, known)).toBeUndefined();
  expect(server.queries('fs/attrs').map(({ uri }) => uri)).toEqual([
    'halvet://resources/a',
    'halvet://resources',
  ]);
});

test.each([null, { uri: 'halvet://~', isDir: true }, { uri: 'halvet://user/u1' }])(
  'the stat %j is refused',
  async (stat) => {
    const server = new FakeTreeServer([]);
    server.intercept = () => ok(stat);
    await expect(statCanonicalResource(server.client, 'halvet://~')).rejects.toThrow();
  },
);

const MODIFIED = '2026-03-01T08:00:00Z';

test.each<[string, unknown, object | undefined | 'unknown']>([
  [
    'a file',
    { isDir: false, size: 7, modTime: MODIFIED },
    { isDirectory: false, size: 7, stamp: `7 ${MODIFIED}` },
  ],
  ['a directory', { is_dir: true, mtime: MODIFIED }, { isDirectory: true, stamp: `undefined ${MODIFIED}` }],
  ["the server's own 404", refusal(404, 'NOT_FOUND'), undefined],
  ["a gateway's 404", new Response('<html></html>', { status: 404 }), 'unknown'],
  ['a 404 for the endpoint', Response.json({ detail: 'Not Found' }, { status: 404 }), 'unknown'],
  ['a refusal', refusal(403, 'PERMISSION_DENIED'), 'unknown'],
  ['an empty answer', {}, 'unknown'],
])('a look that is answered with %s', async (_, answer, expected) => {
  const { client } = scriptedClient(() => answer);
  expect(await lookAt(client, 'halvet://resources/a').catch(() => 'unknown')).toEqual(expected);
});

test('versionable files are collected from all pages and levels', async () => {
  const pictures = Array.from({ length: 250 }, (_, index) => `r/${index}.png`);
  const server = new FakeTreeServer([...pictures, 'r/z.md', 'r/sub/a.txt', 'r/.relations.json']);
  expect(await listVersionableFiles(server.client, 'halvet://r')).toEqual([
    'halvet://r/sub/a.txt',
    'halvet://r/z.md',
  ]);
});

test("an experience links only to its own user's trajectories, each once", async () => {
  const server = new FakeTreeServer([]);
  const link = (user: string, link_type = 'derived_from') => ({
    link_type,
    to_uri: `halvet://user/${user}/memories/trajectories/t.md`,
    match_text: user,
  });
  server.intercept = () =>
    ok({ attrs: { memory: { links: [link('u1', 'related'), link('u2'), link('u1'), link('u1'), null] } } });
  expect(await listExperienceLinks(server.client, 'halvet://user/u1/memories/experiences/e.md')).toEqual([
    { uri: link('u1').to_uri, name: 't.md', description: 'u1' },
  ]);
});

test('a deletion whose response is lost has failed only if the file is still there', async () => {
  const server = new FakeTreeServer(['a.md', 'b.md']);
  server.intercept = (path, { uri }) => {
    if (path !== 'fs') return undefined;
    if (uri === 'halvet://a.md') server.files.delete('a.md');
    throw new TypeError('Connection reset');
  };
  await deleteResource(server.client, 'halvet://a.md');
  await expect(deleteResource(server.client, 'halvet://b.md')).rejects.toThrow('Connection reset');
});

test("a gateway's page for a missing address says nothing about a deleted file", async () => {
  const { client } = scriptedClient(() => new Response('<html>', { status: 404 }));
  await expect(deleteResource(client, 'halvet://a.md')).rejects.toThrow();
});
