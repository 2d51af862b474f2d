import { IMPORT_ID, LIVE_ID, SESSION_ID, sessionOf } from '@main/features/activity/testing/sessions';
import type { SessionDetail } from '@shared/sessions';
import { expect, test } from 'vitest';
import { computeSessionContentSignature } from '../ids/content-signature';
import type { ActiveSyncContext } from './active-sync-context';
import { applySyncToDetail, undecidedSessionIds } from './commit-state';
import type { SessionSyncRecord, SyncRecords } from './sync-records';

const dirOf = (id: string) => `halvet://~/sessions/${id}`;

/** Server session ids with their commit counts; undefined where the server doesn't report one. */
type ServerSessions = Record<string, number | undefined>;

function contextOf(sessions: ServerSessions, context: Partial<ActiveSyncContext> = {}): ActiveSyncContext {
  const counted = Object.entries(sessions).filter(([, commits]) => commits !== undefined);
  return {
    target: { connected: true, mode: 'api-key', targetKey: 'ada' },
    targetKey: 'ada',
    syncRecords: {},
    matchesLocalHook: false,
    remoteSessionDirs: new Map(Object.keys(sessions).map((id) => [id, dirOf(id)])),
    remoteSessionTreeHasMore: false,
    remoteSessionCommitStates: new Map(counted.map(([id, commits]) => [id, commits! > 0])),
    ...context,
  };
}

const recordOf = (session: SessionDetail): SessionSyncRecord => ({
  committedAt: session.summary.updatedAt,
  contentSignature: computeSessionContentSignature(session),
  remoteSessionId: IMPORT_ID,
  archiveUri: `${dirOf(IMPORT_ID)}/history/archive_001`,
  turnCount: session.turns.length,
});

const ofTen = recordOf(sessionOf(10));
const HERE = { matchesLocalHook: true };
const hookSays = { committed: true };
const captured = { captureRecorded: true, capturedSinceCommit: 4 };

interface Case {
  record?: SessionSyncRecord;
  /** The plug-in's state, and whether the plug-in writes to this server. */
  hook?: Parameters<typeof sessionOf>[1];
  plugin?: { matchesLocalHook: boolean };
  server?: ServerSessions;
  committed: boolean;
}

test.each<[string, Case]>([
  ['nothing known', { committed: false }],

  ['our record', { record: ofTen, committed: true }],
  ['our record, of fewer turns', { record: recordOf(sessionOf(9)), committed: false }],
  [
    'our record, of fewer turns, and its archive on the server',
    { record: recordOf(sessionOf(9)), server: { [IMPORT_ID]: 1 }, committed: false },
  ],
  [
    'our record, of fewer turns, but the plug-in has committed',
    { record: recordOf(sessionOf(9)), hook: hookSays, plugin: HERE, committed: true },
  ],
  ['an old record without signature', { record: { ...ofTen, contentSignature: undefined }, committed: true }],

  ['committed by the plug-in', { hook: hookSays, plugin: HERE, committed: true }],
  ['committed by the plug-in to another server', { hook: hookSays, committed: false }],

  ['a live session with commits', { server: { [LIVE_ID]: 2 }, committed: true }],
  ['a live session without a commit', { server: { [LIVE_ID]: 0 }, committed: false }],
  ['a live session that says nothing', { server: { [LIVE_ID]: undefined }, committed: true }],
  [
    'a live session that says nothing, with captures waiting',
    { server: { [LIVE_ID]: undefined }, hook: captured, plugin: HERE, committed: false },
  ],

  ['an import session with a commit', { server: { [IMPORT_ID]: 1 }, committed: true }],
  ['an import session without a commit', { server: { [IMPORT_ID]: 0 }, committed: false }],
  ['an import session that says nothing', { server: { [IMPORT_ID]: undefined }, committed: true }],
  [
    'a live session without a commit beside a committed import',
    { server: { [LIVE_ID]: 0, [IMPORT_ID]: 1 }, committed: true },
  ],
  [
    'neither the live session nor the import with a commit',
    { server: { [LIVE_ID]: 0, [IMPORT_ID]: 0 }, committed: false },
  ],
  [
    'a committed live session beside an import that failed half way',
    { server: { [LIVE_ID]: 1, [IMPORT_ID]: 0 }, committed: true },
  ],
])('is it on the server? %s', (_, { record, hook, plugin, server = {}, committed }) => {
  const syncRecords: SyncRecords = record ? { [SESSION_ID]: record } : {};
  const applied = applySyncToDetail(sessionOf(10, hook), contextOf(server, { syncRecords, ...plugin }));
  expect(applied.summary.committed).toBe(committed);
  expect(applied.turns.at(-1)!.commit.syncedToCurrentTarget).toBe(committed);
});

test.each<[string, ServerSessions, Partial<ActiveSyncContext>, string[]]>([
  [
    'every session that was found',
    { [LIVE_ID]: undefined, [IMPORT_ID]: undefined },
    {},
    [LIVE_ID, IMPORT_ID],
  ],
  ['none in a complete list that lacks the session', {}, {}, []],
  ['what an incomplete list may lack', {}, { remoteSessionTreeHasMore: true }, [LIVE_ID, IMPORT_ID]],
  ['none while there is a record', { [IMPORT_ID]: 0 }, { syncRecords: { [SESSION_ID]: ofTen } }, []],
])('the server is asked about %s', (_, server, context, ids) => {
  expect([...new Set(undecidedSessionIds(sessionOf(12), contextOf(server, context)))]).toEqual(ids);
});

test('a grown session still leads to what was committed of it', () => {
  const grown = applySyncToDetail(sessionOf(12), contextOf({}, { syncRecords: { [SESSION_ID]: ofTen } }));
  expect(grown.kxSessionUri).toBe(dirOf(IMPORT_ID));
  expect(grown.turns.at(-1)!.commit).toMatchObject({
    committed: true,
    archiveName: 'archive_001',
    remoteSessionId: IMPORT_ID,
    syncedToCurrentTarget: false,
  });
});
