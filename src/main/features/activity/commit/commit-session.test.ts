import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { TestConnection } from '@main/features/activity/testing/connection';
import { IMPORT_ID, LIVE_ID, SESSION_ID, sessionOf } from '@main/features/activity/testing/sessions';
import type { SessionDetail } from '@shared/sessions';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Fault } from '../../../../../sample-server/control/faults';
import { commitSessionDetail, type SessionCommitOptions } from './commit-session';
import { SessionSyncStore } from './session-sync-store';

let folder: string;
let connection: TestConnection;
let store: SessionSyncStore;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'commit-'));
  connection = await TestConnection.open();
  store = new SessionSyncStore({ workbenchAuth: connection, runtimeEnv: { userDataPath: folder } });
});

afterEach(async () => {
  await connection.server.close();
  await rm(folder, { recursive: true });
});

const commit = (detail: SessionDetail, options?: SessionCommitOptions) =>
  commitSessionDetail({ workbenchAuth: connection, syncStore: store }, detail, options);

/** Returns the commit state that the list shows after a refresh. */
async function isCommitted(detail: SessionDetail): Promise<boolean> {
  store.clearCaches();
  const context = await store.resolveActiveSyncContext(null);
  const hydrated = await store.hydrateRemoteCommitStates([detail], context);
  return store.applySyncToDetail(detail, hydrated).summary.committed;
}

/** The messages in each archive of a server session, without their header. */
async function archivesOf(sessionId: string): Promise<string[][]> {
  const archives = await connection.client.result(
    'GET',
    `/api/v1/fs/ls?uri=halvet://~/sessions/${sessionId}/history`,
  );
  return Promise.all(
    archives.map(async ({ uri }: { uri: string }) => {
      const lines: string = await connection.client.result(
        'GET',
        `/api/v1/content/read?uri=${uri}/messages.jsonl`,
      );
      const messages = lines.split('\n').filter(Boolean);
      return messages.map((line) => JSON.parse(line).content.split('\n').at(-1));
    }),
  );
}

const talk = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => [
    `question ${from + index}`,
    `response ${from + index}`,
  ]).flat();

test('a session goes to the server once, and what is added to it afterwards', async () => {
  expect(await isCommitted(sessionOf(10))).toBe(false);
  expect(await commit(sessionOf(10))).toMatchObject({ ok: true, remoteSessionId: IMPORT_ID });
  expect(await isCommitted(sessionOf(10))).toBe(true);
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10)]);

  expect(await isCommitted(sessionOf(12))).toBe(false);
  await commit(sessionOf(12));
  expect(await isCommitted(sessionOf(12))).toBe(true);
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10), talk(11, 12)]);
});

const FAILURES: [string, Fault][] = [
  ['is refused by its status', { refuse: { status: 500, code: 'INTERNAL' } }],
  ['is refused in the form of a success', { refuse: { status: 200, code: 'INTERNAL' } }],
  ['arrives, but its response is lost', { cutAfter: 0 }],
];
const WRITES = ['/api/v1/sessions?', '/messages/batch', '/commit'];

test.each(FAILURES.flatMap(([how, fault]) => WRITES.map((path) => ({ path, how, fault }))))(
  'POST $path $how: the next commit completes it without doubles',
  async ({ path, fault }) => {
    const attempt = (detail: SessionDetail) => commit(detail).catch(() => ({ ok: false }));

    await connection.fail({ ...fault, method: 'POST', path });
    expect((await attempt(sessionOf(10))).ok).toBe(false);
    const isOnServer = path === '/commit' && fault.cutAfter === 0;
    expect(await isCommitted(sessionOf(10))).toBe(isOnServer);
    expect((await attempt(sessionOf(10))).ok).toBe(true);
    expect(await isCommitted(sessionOf(10))).toBe(true);

    if (path !== '/api/v1/sessions?') {
      await connection.fail({ ...fault, method: 'POST', path });
      expect((await attempt(sessionOf(12))).ok).toBe(false);
      expect(await isCommitted(sessionOf(12))).toBe(false);
    }
    expect((await attempt(sessionOf(12))).ok).toBe(true);
    expect(await isCommitted(sessionOf(12))).toBe(true);
    expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10), talk(11, 12)]);
  },
);

const asked = (text: string) => ({ role: 'user', content: text });

/** Simulates earlier work by the plug-in or a server import. */
async function prepare(sessionId: string, steps: { messages?: string[]; commit?: boolean }): Promise<void> {
  await connection.client.result('POST', '/api/v1/sessions', { session_id: sessionId });
  const path = `/api/v1/sessions/${sessionId}`;
  if (steps.messages) {
    await connection.client.result('POST', `${path}/messages/batch`, { messages: steps.messages.map(asked) });
  }
  if (steps.commit) await connection.client.result('POST', `${path}/commit`, {});
}

test.each([
  [
    'a live session that the plug-in has committed is only linked',
    { id: LIVE_ID, messages: ['by the plug-in'], commit: true },
    { remoteSessionId: LIVE_ID, skipped: true, message: '该会话已由插件同步并提交，已自动关联服务端会话' },
    [['by the plug-in']],
  ],
  [
    'a live session with messages is committed as it is',
    { id: LIVE_ID, messages: ['by the plug-in'] },
    { remoteSessionId: LIVE_ID },
    [['by the plug-in']],
  ],
  ['an empty live session is left alone', { id: LIVE_ID }, { remoteSessionId: IMPORT_ID }, [talk(1, 10)]],
  [
    'a session that the server has imported is only linked',
    { id: IMPORT_ID, messages: ['imported'], commit: true },
    { remoteSessionId: IMPORT_ID, skipped: true, message: '该会话已在服务端导入，已自动关联服务端会话' },
    [['imported']],
  ],
])('%s', async (_, { id, ...steps }, result, archives) => {
  await prepare(id, steps);
  expect(await commit(sessionOf(10))).toMatchObject({ ok: true, ...result });
  expect(await archivesOf(result.remoteSessionId)).toEqual(archives);
  expect(await isCommitted(sessionOf(10))).toBe(true);
});

test('what the server has lost goes there again, as a whole', async () => {
  await commit(sessionOf(10));
  const { taskId } = (await store.readSyncRecords('ada'))[SESSION_ID]!;
  // The server writes to the session until the task ends.
  await vi.waitFor(async () => {
    const { status } = await connection.client.result('GET', `/api/v1/tasks/${taskId}`);
    expect(status).toBe('completed');
  }, 4000);
  await connection.client.result('DELETE', `/api/v1/sessions/${IMPORT_ID}`);
  await commit(sessionOf(12));
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 12)]);
});

test.each([
  ['the last turn', {}],
  ['only the time of the commit', { lastTurn: undefined }],
])('a session that had more turns in an older version, whose record has %s', async (_, change) => {
  await commit(sessionOf(10));
  const record = (await store.readSyncRecords('ada'))[SESSION_ID]!;
  const committedAt = sessionOf(10).summary.updatedAt;
  const older = { ...record, committedAt, contentSignature: 'older', turnCount: 14, ...change };
  await store.writeSyncRecords('ada', { [SESSION_ID]: older });
  expect(await isCommitted(sessionOf(10))).toBe(true);
  expect(await isCommitted(sessionOf(12))).toBe(false);
  await commit(sessionOf(12));
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10), talk(11, 12)]);
});

test('a turn whose reply has grown goes again', async () => {
  await commit(sessionOf(10));
  const session = sessionOf(11);
  session.turns[9]!.assistantReply = 'response 10, and more';
  await commit(session);
  expect((await archivesOf(IMPORT_ID))[1]).toEqual(['question 10', 'response 10, and more', ...talk(11, 11)]);
});

test('a second click at once commits nothing again, and force does', async () => {
  const [first, second] = await Promise.all([commit(sessionOf(10)), commit(sessionOf(10))]);
  expect([first.skipped, second.skipped]).toEqual([undefined, true]);
  expect(await archivesOf(IMPORT_ID)).toHaveLength(1);
  await commit(sessionOf(10), { force: true });
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10), talk(1, 10)]);
});

test('an older server takes the messages one by one', async () => {
  await connection.fail({ path: '/messages/batch', refuse: { status: 405, code: 'UNIMPLEMENTED' } });
  await commit(sessionOf(10));
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10)]);
});

test('a batch stays with its account, and stores each record when its commit is answered', async () => {
  const batch: SessionCommitOptions = { targetKey: 'ada' };
  await commit(sessionOf(10), batch);
  connection.target = { ...connection.target, targetKey: 'bob' };
  await expect(commit(sessionOf(12), batch)).rejects.toThrow('another account');
  expect(await store.readSyncRecords('ada')).toMatchObject({ [SESSION_ID]: { turnCount: 10 } });
  expect(await archivesOf(IMPORT_ID)).toHaveLength(1);
});

test('after two commits whose records were lost, nothing is sent twice', async () => {
  await commit(sessionOf(2));
  const records = await store.readSyncRecords('ada');
  for (const turns of [4, 6]) await commit(sessionOf(turns));
  await store.writeSyncRecords('ada', records);
  await commit(sessionOf(8));
  expect((await archivesOf(IMPORT_ID)).flat().sort()).toEqual(talk(1, 8).sort());
});

test('a sign-in page in place of the response is no commit', async () => {
  await connection.fail({ path: '/messages/batch', answer: { body: '<html>Sign in</html>' } });
  expect(await commit(sessionOf(2))).toMatchObject({ ok: false });
  expect(await store.readSyncRecords('ada')).toEqual({});
});

test('a cancelled commit stops waiting for a silent server', async () => {
  const cancel = new AbortController();
  connection.proxyFetch = (_, options) =>
    new Promise((_resolve, reject) => {
      options?.signal?.addEventListener('abort', () => reject(new Error('Aborted')));
      cancel.abort();
    });
  expect(await commit(sessionOf(2), { signal: cancel.signal })).toMatchObject({
    ok: false,
    message: '已取消',
  });
});

test('a commit that is cancelled on its way leaves no record', async () => {
  const cancel = new AbortController();
  const { proxyFetch } = connection;
  connection.proxyFetch = (request, options) => {
    if (request.path.endsWith('/messages/batch')) cancel.abort();
    return proxyFetch(request, options);
  };
  expect(await commit(sessionOf(10), { signal: cancel.signal })).toMatchObject({
    ok: false,
    message: '已取消',
  });
  connection.proxyFetch = proxyFetch;
  expect(await store.readSyncRecords('ada')).toEqual({});
  await commit(sessionOf(10));
  expect(await archivesOf(IMPORT_ID)).toEqual([talk(1, 10)]);
});
