import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { listVersions, readVersionContent } from './versions';

const URI = 'halvet://~/a.md';
const CANONICAL = 'halvet://user/u/a.md';

test('commits and numbered versions are read over all pages', async () => {
  const commit = {
    oid: 'c2',
    message: `restore ${CANONICAL} to ${'a'.repeat(40)}`,
    committer: { time_seconds: '20' },
  };
  const numbered = {
    version_id: 'v1',
    snapshot_id: 'c1',
    snapshot_path: 'old.md',
    version_number: 1,
    created_at: 10,
  };
  const { client } = scriptedClient(({ query }) =>
    query.before_version === '0'
      ? { versions: [numbered] }
      : { uri: CANONICAL, versions: [commit], next_before_version: 0 },
  );
  expect(await listVersions(client, URI, true)).toMatchObject([
    { id: 'c2', path: URI, restored: true, numbered: false, timestamp: 20 },
    { id: 'v1', snapshot: 'c1', path: 'old.md', title: '1', restored: false, numbered: true, timestamp: 10 },
  ]);
});

test.each([
  [{ versions: [], next_before_snapshot: 'c1' }, 'Snapshot cursor did not advance'],
  [null, 'Invalid snapshot versions'],
])('the answer %j fails the list', async (answer, message) => {
  await expect(listVersions(scriptedClient(() => answer).client, URI, true)).rejects.toThrow(message);
});

test.each([
  [404, 'NOT_FOUND'],
  [200, 'NOT_FOUND'],
  [200, 'UNIMPLEMENTED'],
])('a server that answers %i %s for the versions is read from its log', async (status, code) => {
  const { client } = scriptedClient(({ path }) =>
    path === '/snapshot/log' ? [{ oid: 'c1' }] : refusal(status, code),
  );
  expect(await listVersions(client, URI, true)).toMatchObject([{ id: 'c1' }]);
});

test.each([
  ['says so', { reason: 'path_not_found', deleted_file: true }, 'modified', true],
  ['denies it', { reason: 'path_not_found', deleted_file: false }, 'deleted', false],
  ['tells it only in the diff', {}, 'deleted', true],
  ['has lost the content', {}, 'modified', false],
])(
  'a missing version counts as deleted or fails when the server %s',
  async (_, details, change_type, isDeleted) => {
    const { client } = scriptedClient(({ path }) => {
      if (path === '/snapshot/log') return [{ oid: 'c2', parents: ['c1'] }];
      if (path === '/snapshot/diff') return { change_type, from_commit: 'c1', to_commit: 'c2' };
      return refusal(404, 'NOT_FOUND', { type: 'git_blob', resource: URI, ...details });
    });
    const outcome = await readVersionContent(client, { snapshot: 'c2', path: URI }).catch(({ code }) => code);
    expect(outcome).toBe(isDeleted ? null : 'NOT_FOUND');
  },
);
