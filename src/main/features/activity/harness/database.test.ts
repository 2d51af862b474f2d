import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { activity, inbound, outbound } from '@main/features/activity/testing/journal';
import { type Database, loadSqlite } from '@shared/load-sqlite';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { indexHollowmereDbSessions, parseHollowmereDbSession } from './database';
import { databasePathOf } from './instances';

let home: string;
let daemon: Database;

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'harness-'));
  const path = databasePathOf(home, 'my harbour');
  await mkdir(dirname(path), { recursive: true });
  daemon = (await loadSqlite())(path, { readOnly: false });
  daemon.exec('PRAGMA journal_mode = WAL');
  // An older harness, without threads or archive records.
  daemon.exec(`
    CREATE TABLE cognition_journal (seq INTEGER PRIMARY KEY, epoch, kind, status, at_ms, inbound_seq, chat_id, message_id, actor, text, detail_json);
    CREATE TABLE activities (id INTEGER PRIMARY KEY, kind, title, summary, inbound_seq, status, detail_json, occurred_at_ms);
    CREATE TABLE kx_session_sync (epoch, session_id, uri, synced_seq);
  `);
});

afterEach(async () => {
  daemon.close();
  await rm(home, { recursive: true });
});

function write(table: string, { thread_id: _, ...row }: Record<string, unknown>): void {
  const names = Object.keys(row);
  daemon
    .prepare(`INSERT INTO ${table} (${names}) VALUES (${names.map(() => '?')})`)
    .run(...(Object.values(row) as (string | number | null)[]));
}

const CHAT = 'hollowmere-db://my%20harbour/chat/c1';
const read = (id = CHAT) => parseHollowmereDbSession(id, home);

test('a chat is read while the harness writes, in one state and up to the latest row', async () => {
  for (let seq = 1; seq <= 400; seq += 2) {
    // The daemon writes a message and its reply in one transaction, without waiting for readers.
    daemon.exec('BEGIN');
    write('cognition_journal', inbound(seq, `question ${seq}`));
    write('cognition_journal', outbound(seq + 1, `response ${seq}`));
    daemon.exec('COMMIT');
    if (seq % 40 !== 1) continue;
    daemon.exec('BEGIN IMMEDIATE');
    write('cognition_journal', inbound(1000, 'unfinished'));
    const latest = (await read())!.turns.at(-1)!;
    daemon.exec('ROLLBACK');
    expect([latest.userPrompt, latest.assistantReply]).toEqual([`question ${seq}`, `response ${seq}`]);
  }
  const { turns } = (await read())!;
  expect(turns).toHaveLength(40);
  expect([turns[0]!.turnIndex, turns[0]!.userPrompt]).toEqual([1, 'question 321']);
});

test('chats are listed by their last message, whatever unit its time has', async () => {
  const moment = Date.UTC(2026, 2, 1);
  write('cognition_journal', inbound(1, 'a', { chat_id: 'seconds', at_ms: moment / 1000 }));
  write('cognition_journal', inbound(2, 'a', { chat_id: 'microseconds', at_ms: (moment + 2000) * 1000 }));
  write('cognition_journal', inbound(3, 'a', { chat_id: 'milli/seconds', at_ms: moment + 1000 }));
  write('cognition_journal', outbound(4, 'a', { chat_id: 'only replies' }));
  const { files: chats } = await indexHollowmereDbSessions(home);
  expect(chats.map(({ filePath, mtimeMs }) => [filePath.split('/').at(-1), mtimeMs - moment])).toEqual([
    ['microseconds', 2000],
    ['milli%2Fseconds', 1000],
    ['seconds', 0],
  ]);
  expect((await read(chats[1]!.filePath))!.summary.startedAt).toBe('2026-03-01T00:00:01.000Z');
});

test('an epoch shows all its chats, with tool calls that ended under another message', async () => {
  write('cognition_journal', inbound(1, 'a'));
  write('cognition_journal', inbound(2, 'b', { chat_id: 'c2' }));
  write('cognition_journal', inbound(3, 'c', { epoch: 8 }));
  write('kx_session_sync', { epoch: 7, session_id: 's7', uri: null, synced_seq: 1 });
  write('activities', activity(1, 'agent.tool_called', { toolName: 'quorindale_list', toolId: 't' }));
  write(
    'activities',
    activity(1, 'agent.tool_completed', { toolId: 't', output: 'done' }, { id: 1100, inbound_seq: null }),
  );
  const { summary, turns } = (await read('hollowmere-db://my%20harbour/epoch/7'))!;
  expect(summary).toMatchObject({
    title: 'Epoch #7 全局时间线',
    hollowmere: { availableEpochs: [8, 7], kxSessionId: 's7' },
  });
  expect(turns.map(({ userPrompt, hollowmere }) => [userPrompt, hollowmere!.syncStage])).toEqual([
    ['a', 'synced'],
    ['b', 'pending'],
  ]);
  expect(turns[0]!.hollowmere!.mcpCalls).toMatchObject([{ status: 'ok', outputText: 'done' }]);
});

test.each([
  'hollowmere-db://my%20harbour/chat/unknown',
  'hollowmere-db://my%20harbour/epoch/latest',
  'hollowmere-db://my%20harbour/thread/c1',
  'hollowmere-db://my%20harbour/chat',
  'hollowmere-db:///chat/c1',
  'hollowmere-db://..%2Fdata%2Fmy%20harbour/chat/c1',
  'hollowmere-db://nowhere/chat/c1',
  'hollowmere-db://%E0/chat/c1',
])('nothing is read for %s', async (id) => {
  write('cognition_journal', inbound(1, 'a'));
  expect(await read(id)).toBeNull();
});
