import { createProxyFetch } from '@renderer/platform/ipc/proxy-fetch';
import { fakeBridge } from '@renderer/testing/fake-bridge';
import type { WorkspaceSnapshot } from '@shared/connections';
import { createKxClient } from '@workspace-ui/client/create-kx-client';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { CompileConfigNotFoundError, errorMessageOf } from '../model/compile-errors';
import { compileConfig } from '../testing/compile-fixtures';
import { createCompileDataSource } from './create-compile-data-source';
import { importSourceKind } from './import-source-kind';
import { normalizeImportTask } from './normalize-import-task';

afterEach(() => vi.unstubAllGlobals());

const SNAPSHOT = { mode: 'api-key', selection: { userId: 'ann@例' } } as WorkspaceSnapshot;
const dataSource = createCompileDataSource(createKxClient({ fetch: createProxyFetch() }), SNAPSHOT);
const source = dataSource.compilation as Required<typeof dataSource.compilation>;

const ok = (result: unknown, beside = {}) => ({ status: 'ok', result, ...beside });
const refusal = (code: string, details?: unknown) => ({
  status: 'error',
  error: { code, message: 'No', details },
});

/** Responds with the bodies in turn, repeating the last one, and returns the requests. */
function serverSends(...bodies: unknown[]) {
  const { desktop, answers, requests } = fakeBridge({});
  Object.defineProperty(answers, 'workbench.proxy-fetch', {
    get: () => ({
      status: 200,
      statusText: '',
      headers: { 'content-type': 'application/json' },
      bodyText: JSON.stringify(bodies[requests.length - 1] ?? bodies.at(-1)),
    }),
  });
  vi.stubGlobal('window', { desktop });
  return requests as { input: { path: string; body?: string } }[];
}

describe('the switch of the automatic update', () => {
  const stored = {
    compile_name: 'wiki',
    to: 'halvet://w',
    args: { model_name: 'large', depth: 3 },
    auto_update: true,
    update_schedule: { frequency: 'monthly', day: 2 },
  };

  test('keeps other arguments and a schedule of an unknown kind', async () => {
    const requests = serverSends(ok(stored));
    await dataSource.setCompilationAutoUpdate('wiki', false);
    expect(JSON.parse(requests[1]!.input.body!)).toMatchObject({ ...stored, auto_update: false });
  });

  test('writes nothing when the task is in that state already', async () => {
    const requests = serverSends(ok(stored));
    await dataSource.setCompilationAutoUpdate('wiki', true);
    expect(requests).toHaveLength(1);
  });

  test("can't be turned on without a schedule", async () => {
    serverSends(ok({ to: 'halvet://w', auto_update: false }));
    await expect(dataSource.setCompilationAutoUpdate('wiki', true)).rejects.toThrow('没有可恢复的定时周期');
  });
});

test.each([
  ['a save', () => source.update(compileConfig())],
  ['a run', () => source.run('wiki', 'key')],
  ['a cancellation', () => source.cancel('run-1')],
  ['a restore', () => source.restore({ uri: 'halvet://a', currentCommitId: 'a', restoreCommitId: 'b' })],
  ['the task list', () => dataSource.listCompilations()],
  ['the runs', () => source.readRuns('wiki', undefined)],
  ['a conflict count', () => source.countConflicts('halvet://a')],
  ['a diff', () => source.readDiff('halvet://a', 'a', 'b')],
])('%s without a result is a failure, with no English text for a view to show', async (_, request) => {
  for (const body of [ok(null), { status: 'ok' }]) {
    serverSends(body);
    const error = await request().catch((failure) => failure);
    expect(error).toBeInstanceOf(Error);
    expect(errorMessageOf(error) ?? '').not.toMatch(/[a-z]/);
  }
});

test.each([['2026-12-27T01:00:00.000Z'], [1_798_333_200_000]])(
  'the next slot may be sent as %s',
  async (slot) => {
    serverSends(ok({ to: 'halvet://w', next_triggered_slot: slot }));
    expect(await source.readConfiguration('wiki')).toMatchObject({
      nextTriggeredSlot: '2026-12-27T01:00:00.000Z',
    });
  },
);

test.each([
  ['ResourceNotExist', true],
  ['NotFoundError', false],
])('the code %s means a missing configuration: %s', async (code, isMissing) => {
  serverSends(refusal(code));
  const error = await source.readConfiguration('wiki').catch((failure) => failure);
  expect(error instanceof CompileConfigNotFoundError).toBe(isMissing);
});

const DELETED = { type: 'git_blob', resource: 'halvet://a.md', reason: 'path_not_found', deleted_file: true };

test('a version that deleted the file is no failure, but an unknown version is', async () => {
  serverSends(refusal('NOT_FOUND', DELETED), refusal('NOT_FOUND'));
  expect(await source.readContent('halvet://a.md', 'c')).toMatchObject({ isDeleted: true });
  await expect(source.readContent('halvet://a.md', 'c')).rejects.toThrow();
});

describe('a directory listing', () => {
  test('is read to its end before a page is cut from it', async () => {
    const requests = serverSends(
      ok([{ uri: 'halvet://r/a', isDir: true }, { uri: 'halvet://r/b' }], { has_more: true }),
      ok([{ uri: 'halvet://r/c' }]),
    );
    expect(await source.listDirectory('halvet://r/', 1, 1)).toMatchObject({
      items: [{ path: 'halvet://r/b', kind: 'file' }],
      total: 3,
      nextOffset: 2,
      isSynthetic: false,
    });
    expect(requests[1]!.input.path).toContain('offset=2');
  });

  test('fails when the server keeps sending the same entries', async () => {
    serverSends(ok([{ uri: 'halvet://r/a' }], { has_more: true }));
    await expect(source.listDirectory('halvet://r', 0, 50)).rejects.toThrow('did not advance');
  });

  test.each([
    ['halvet://user', ['halvet://user/ann@例']],
    ['halvet://r', []],
  ])('of %s that the client made up says so', async (uri, paths) => {
    serverSends(ok(null));
    const page = await source.listDirectory(uri, 0, 50);
    expect([page.isSynthetic, page.items.map((item) => item.path)]).toEqual([true, paths]);
  });
});

test.each([
  ['halvet://a', undefined, true],
  ['halvet://a', 'read', false],
  ['HALVET://SYSTEM/a', 'manage', false],
])('%s with access %s is writable: %s', async (uri, access, canWrite) => {
  const requests = serverSends(ok({ isDir: false, access }));
  expect(await source.fileInfo(uri, undefined, { statOnly: true })).toMatchObject({
    canWrite,
    isRead: false,
  });
  expect(requests).toHaveLength(1);
});

test('conflicts are counted once for each file below the target', async () => {
  const hit = (path: string, level = 2) => ({ uri: `halvet://w${path}`, level });
  serverSends(
    ok({ resources: [hit('/a'), hit('/b', 1), hit(''), hit('iki/c')], skills: [hit('/a'), hit('/d')] }),
  );
  expect(await source.countConflicts('halvet://w/')).toBe(2);
});

test.each([
  [
    { last_status: 'running', last_execution_time: 'then' },
    { lastExecutionStatus: 'running', lastExecutionTime: undefined },
  ],
  [{ last_execution_time: 'then' }, { lastExecutionStatus: 'completed', lastExecutionTime: 'then' }],
  [{ last_error: ' boom ' }, { lastExecutionStatus: 'failed', lastExecutionError: 'boom' }],
  [
    { to_uri: '-', parent_uri: 'halvet://r', resource_name: '-' },
    { name: 'halvet://r', targetUri: 'halvet://r' },
  ],
  [{ path: 'https://gitlab.corp/a.git' }, { sourceType: 'git', platform: 'gitlab' }],
  [
    {
      path: 'https://oauth2:SECRET@git.corp/a.git',
      last_error: "can't read 'https://oauth2:SECRET@git.corp/a.git'",
    },
    {
      name: 'https://git.corp/a.git',
      sourceUrl: 'https://git.corp/a.git',
      lastExecutionError: "can't read 'https://git.corp/a.git'",
    },
  ],
  [{ path: 'https://a.example/b.pdf?v=1' }, { sourceType: 'url', resourceKind: 'file' }],
])('the watch %j as an import task', (watch, task) => expect(normalizeImportTask(watch)).toMatchObject(task));

test.each([
  ['https://www.GitHub.com/a/b', 'git'],
  ['https://notgithub.com/a/b', 'url'],
  ['https://t.merrow.example/docx/1', 'merrow'],
  ['pylo://bucket/a.git', 'pylo'],
  ['/home/me/notes', 'local'],
])('%s is a %s source', (path, kind) => expect(importSourceKind(path)).toBe(kind));
